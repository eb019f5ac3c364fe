import type { Plugin } from 'vite'

/** Gives the page's code the outlines of all countries, as the module "virtual:country-outlines". */
export function countryOutlines(): Plugin
