import { createHash } from 'node:crypto'
import fs from 'node:fs/promises'
import path from 'node:path'
import type { AlmacenSecretos } from '../AlmacenSecretos'
import { crearTurnoDisco } from './crearTurnoDisco'
import { escribirEntero } from './escribirEntero'

const huella = (texto: string) => createHash('sha256').update(texto).digest('hex')

/** The copy begins with the checksum of what follows. */
const sellar = (valor: string) => `${huella(valor)}\n${valor}`

/** Nothing where it isn't as it was saved. */
function abrirCopia(texto = '') {
  const [, suma, valor] = /^([0-9a-f]{64})\n(.+)$/s.exec(texto) ?? []
  if (!suma) return { deAntes: texto }
  return valor && suma === huella(valor) ? { valor } : {}
}

/** After a power cut a file may have its length and nothing in it. */
const legible = (valor: string | undefined) => (valor && !valor.includes('\0') ? valor : undefined)

const perdido = ({ code }: NodeJS.ErrnoException) => code === 'ENOENT' || code === 'EISDIR'

/**
 * One file a secret, in a folder that only its owner can open (on Windows by the rights of the user's profile), and
 * the same in a second folder: without its secrets a device stays locked.
 */
export class SecretosNode implements AlmacenSecretos {
  private enOrden = crearTurnoDisco()
  private carpetas: [string, string]

  constructor(carpeta: string) {
    this.carpetas = [carpeta, `${carpeta}-copia`]
  }

  leer(nombre: string) {
    return this.enOrden(async () => {
      const leidos = await Promise.allSettled(this.rutas(nombre).map(ruta => fs.readFile(ruta, 'utf8')))
      const [valor, copia] = leidos.map(leido => (leido.status === 'fulfilled' ? leido.value : undefined))
      const { valor: entero, deAntes } = abrirCopia(copia)
      const hallado = entero ?? legible(valor) ?? legible(deAntes)
      // One that is there and can't be read now, as with a virus scanner at it, isn't missing.
      const falla = leidos.find(leido => leido.status === 'rejected' && !perdido(leido.reason))
      if (hallado === undefined && falla?.status === 'rejected') throw falla.reason
      return hallado
    })
  }

  guardar(nombre: string, valor: string) {
    return this.enOrden(async () => {
      const [ruta, copia] = this.rutas(nombre)
      await Promise.all([escribir(ruta, valor), escribir(copia, sellar(valor))])
    })
  }

  borrar(nombre: string) {
    return this.enOrden(async () => {
      for (const ruta of this.rutas(nombre)) await fs.rm(ruta, { recursive: true, force: true })
    })
  }

  /** Any text may be a name, also two that differ only in case. */
  private rutas(nombre: string) {
    const archivo = huella(nombre)
    return this.carpetas.map(carpeta => path.join(carpeta, archivo)) as [string, string]
  }
}

async function escribir(ruta: string, contenido: string) {
  await fs.mkdir(path.dirname(ruta), { recursive: true, mode: 0o700 })
  try {
    await escribirEntero(ruta, contenido)
  } catch (error) {
    // What stands there may be no file any more.
    if (!(await fs.stat(ruta).catch(() => undefined))?.isDirectory()) throw error
    await fs.rm(ruta, { recursive: true })
    await escribirEntero(ruta, contenido)
  }
}
