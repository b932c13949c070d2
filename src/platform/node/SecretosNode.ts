import { createHash } from 'node:crypto'
import fs from 'node:fs/promises'
import path from 'node:path'
import type { AlmacenSecretos } from '../AlmacenSecretos'
import { crearTurnoDisco } from './crearTurnoDisco'
import { escribirEntero, siExiste } from './escribirEntero'

/**
 * One file a secret, in a folder that only its owner can open (on Windows by the rights of the user's profile), and
 * the same in a second folder: without its secrets a device stays locked.
 */
export class SecretosNode implements AlmacenSecretos {
  private enOrden = crearTurnoDisco()
  private carpetas: string[]

  constructor(carpeta: string) {
    this.carpetas = [carpeta, `${carpeta}-copia`]
  }

  leer(nombre: string) {
    return this.enOrden(async () => {
      for (const ruta of this.rutas(nombre)) {
        const valor = await siExiste(fs.readFile(ruta, 'utf8'))
        // After a power cut a file may have its length and nothing in it.
        if (valor && !valor.includes('\0')) return valor
      }
      return undefined
    })
  }

  guardar(nombre: string, valor: string) {
    return this.enOrden(async () => {
      for (const ruta of this.rutas(nombre)) {
        await fs.mkdir(path.dirname(ruta), { recursive: true, mode: 0o700 })
        await escribirEntero(ruta, valor, 0o600)
      }
    })
  }

  borrar(nombre: string) {
    return this.enOrden(async () => {
      for (const ruta of this.rutas(nombre)) await fs.rm(ruta, { force: true })
    })
  }

  /** Any text may be a name, also two that differ only in case. */
  private rutas(nombre: string) {
    const archivo = createHash('sha256').update(nombre).digest('hex')
    return this.carpetas.map(carpeta => path.join(carpeta, archivo))
  }
}
