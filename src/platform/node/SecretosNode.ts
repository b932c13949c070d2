import { createHash } from 'node:crypto'
import fs from 'node:fs/promises'
import path from 'node:path'
import type { AlmacenSecretos } from '../AlmacenSecretos'
import { crearTurno } from '../crearTurno'
import { escribirEntero, siExiste } from './escribirEntero'

/** One file a secret, in a folder that only its owner can open (on Windows by the rights of the user's profile). */
export class SecretosNode implements AlmacenSecretos {
  private enOrden = crearTurno()

  constructor(private carpeta: string) {}

  leer(nombre: string) {
    return this.enOrden(() => siExiste(fs.readFile(this.ruta(nombre), 'utf8')))
  }

  guardar(nombre: string, valor: string) {
    return this.enOrden(async () => {
      await fs.mkdir(this.carpeta, { recursive: true, mode: 0o700 })
      await escribirEntero(this.ruta(nombre), valor, 0o600)
    })
  }

  borrar(nombre: string) {
    return this.enOrden(() => fs.rm(this.ruta(nombre), { force: true }))
  }

  /** Any text may be a name, also two that differ only in case. */
  private ruta(nombre: string) {
    return path.join(this.carpeta, createHash('sha256').update(nombre).digest('hex'))
  }
}
