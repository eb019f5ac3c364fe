/** Made by the build: drawing commands on a plane of 1200 × 800 for each part of a country, by the country's code. */
declare module 'virtual:country-outlines' {
  const outlines: Readonly<Record<string, readonly string[]>>
  export default outlines
}
