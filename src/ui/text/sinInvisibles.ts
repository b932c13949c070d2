// biome-ignore lint/suspicious/noControlCharactersInRegex: those are what it is about
const INVISIBLES = /[\x00-\x08\x0b\x0c\x0e-\x1f\x7f\u00ad\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]/g

/**
 * Without the characters that nobody sees: the separators of a scanned code, the marks that a chat, an old program or Word left
 * there. With them a code is another one than that on the goods.
 */
export const sinInvisibles = (texto: string): string => texto.replace(INVISIBLES, '')
