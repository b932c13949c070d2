import { createHash } from 'node:crypto'
import fs from 'node:fs/promises'
import path from 'node:path'
import type { AlmacenSecretos } from '../AlmacenSecretos'
import { crearTurnoDisco } from './crearTurnoDisco'
import { escribirEntero } from './escribirEntero'

const huella = (texto: string) => createHash('sha256').update(texto).digest('hex')

/** After a power cut a file may have its length and nothing in it. */
const legible = (valor: string | undefined) => (valor && !valor.includes('\0') ? valor : undefined)

const perdido = ({ code }: NodeJS.ErrnoException) => code === 'ENOENT' || code === 'EISDIR'

/**
 * One file a secret, in a folder that only its owner can open (on Windows by the rights of the user's profile), and
 * the same in a second folder, with its checksum beside it: without its secrets a device stays locked.
 */
export class SecretosNode implements AlmacenSecretos {
  private enOrden = crearTurnoDisco()

  constructor(private carpeta: string) {}

  leer(nombre: string) {
    return this.enOrden(async () => {
      const leidos = await Promise.allSettled(this.rutas(nombre).map(ruta => fs.readFile(ruta, 'utf8')))
      const [valor, copia, suma] = leidos.map(leido =>
        leido.status === 'fulfilled' ? leido.value : undefined,
      )
      // This one is known to be as it was saved.
      if (copia && suma === huella(copia)) return copia
      const hallado = legible(valor) ?? legible(copia)
      // One that is there and can't be read now, as with a virus scanner at it, isn't missing.
      const falla = leidos.find(leido => leido.status === 'rejected' && !perdido(leido.reason))
      if (hallado === undefined && falla?.status === 'rejected') throw falla.reason
      return hallado
    })
  }

  guardar(nombre: string, valor: string) {
    return this.enOrden(async () => {
      const contenidos = [valor, valor, huella(valor)]
      for (const [i, ruta] of this.rutas(nombre).entries()) {
        await fs.mkdir(path.dirname(ruta), { recursive: true, mode: 0o700 })
        // What stands there may be no file any more.
        await escribirEntero(ruta, contenidos[i]!, 0o600).catch(async error => {
          if (!(await fs.stat(ruta).catch(() => undefined))?.isDirectory()) throw error
          await fs.rm(ruta, { recursive: true })
          await escribirEntero(ruta, contenidos[i]!, 0o600)
        })
      }
    })
  }

  borrar(nombre: string) {
    return this.enOrden(async () => {
      for (const ruta of this.rutas(nombre)) await fs.rm(ruta, { recursive: true, force: true })
    })
  }

  /** The secret, its copy and the checksum of that. Any text may be a name, also two that differ only in case. */
  private rutas(nombre: string) {
    const archivo = huella(nombre)
    const copia = path.join(`${this.carpeta}-copia`, archivo)
    return [path.join(this.carpeta, archivo), copia, `${copia}.suma`]
  }
}
