/** An opening bracket right before a letter, and a closing one somewhere after it. */
export const pareceHtml = (texto: string): boolean => /<[a-z][\s\S]*>/i.test(texto)
