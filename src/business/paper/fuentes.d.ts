/**
 * Gives the compiler types for two pdfmake font modules, each a virtual file system plus its font
 * dictionary.
 */
declare module 'pdfmake/build/standard-fonts/Helvetica' {
  export const vfs: import('pdfmake/interfaces').TVirtualFileSystem
  export const fonts: import('pdfmake/interfaces').TFontDictionary
}
declare module 'pdfmake/build/fonts/Roboto' {
  export const vfs: import('pdfmake/interfaces').TVirtualFileSystem
  export const fonts: import('pdfmake/interfaces').TFontDictionary
}
