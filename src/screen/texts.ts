/** Texts of the controls themselves, read at each showing. The app's language replaces them. */
export const texts = {
  pickerDone: 'Done',
  pickerCancel: 'Cancel',
  fieldRequired: 'Please fill in this field',
  /** What people write between the whole and the decimals of a number. */
  decimalMark: '.',
}
