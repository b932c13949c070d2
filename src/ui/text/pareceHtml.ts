const ELEMENTOS =
  'a|b|big|blockquote|body|br|center|code|div|em|font|h[1-6]|hr|html|i|img|li|ol|p|pre|s|small|span|strong|su[bp]|t(able|body|d|h|head|r)|u|ul'
const ELEMENTO = new RegExp(`<(${ELEMENTOS})(\\s[^<>]*)?/?>`, 'i')

/** For a text that comes without a mark: it has an element that texts are written with. "TORNILLO <M6>" has none. */
export const pareceHtml = (texto: string): boolean => ELEMENTO.test(texto)
