/** What the databases need of `node:path`. */
export default { join: (...partes: string[]) => partes.join('/') }
