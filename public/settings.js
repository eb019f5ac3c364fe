// What this deployment changes. Each setting that is missing here keeps its built-in value.
globalThis.playerSettings = {
  // appcode: 'trelvosk',
  // serviceURL: 'https://service.example/services/',
  // serviceURL2: 'https://service.example/',
}
