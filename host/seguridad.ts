/** What a page of this program may load, wherever it is served from. */
export const CONTENIDO_PERMITIDO: readonly string[] = [
  "default-src 'self'",
  // Pictures are searched for codes by a WebAssembly module of our own.
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob: https: http:",
  "font-src 'self' data:",
  "media-src 'self' data: blob:",
  "frame-src 'self' blob:",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
]
