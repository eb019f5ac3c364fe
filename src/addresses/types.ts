/** A stored address of the user. Any field may be missing; what else the server keeps comes and goes with it. */
export interface UserAddress {
  /** The server's id, once it has stored the address. */
  address_id?: string | number | null | undefined
  type?: string
  address_nickname?: string
  firstname?: string
  lastname?: string
  phone?: string
  email?: string
  /** 1: name, phone and e-mail are those of the user's account. */
  use_account_details?: string | number
  line1?: string
  line2?: string
  city?: string
  state?: string
  postal_code?: string
  /** Two letters. */
  country_code?: string
  country_name?: string
  lat?: string | number
  lon?: string | number
  /** The lowest of a type is the primary address. */
  sort?: string | number
  /** 1: the server keeps it. */
  is_default?: string | number
  [more: string]: unknown
}

/** An address as payments carry it. */
export interface PaymentAddress {
  name?: string | null | undefined
  email?: string | null | undefined
  phone?: string | null | undefined
  address1?: string | null | undefined
  address2?: string | null | undefined
  city?: string | null | undefined
  state?: string | null | undefined
  /** Two letters. */
  country?: string | null | undefined
  zip?: string | null | undefined
}
