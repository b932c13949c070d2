import fs from 'node:fs/promises'
import path from 'node:path'
import type { Archivos, EntradaArchivo } from '../Archivos'
import { partesDeRuta } from '../rutaValida'
import { crearTurnoDisco } from './crearTurnoDisco'
import { escribirEntero, siExiste } from './escribirEntero'

export class ArchivosNode implements Archivos {
  /** Changes happen one after the other, as they were asked for. */
  private enOrden = crearTurnoDisco()

  constructor(private carpeta: string) {}

  async leer(ruta: string): Promise<Uint8Array | undefined> {
    return siExiste(fs.readFile(this.ruta(ruta)))
  }

  async leerTexto(ruta: string) {
    return siExiste(fs.readFile(this.ruta(ruta), 'utf8'))
  }

  async guardar(ruta: string, contenido: Uint8Array | string) {
    const destino = this.ruta(ruta)
    await this.enOrden(async () => {
      await fs.mkdir(path.dirname(destino), { recursive: true })
      await escribirEntero(destino, contenido)
    })
  }

  async agregar(ruta: string, texto: string) {
    const destino = this.ruta(ruta)
    await this.enOrden(async () => {
      await fs.mkdir(path.dirname(destino), { recursive: true })
      await fs.appendFile(destino, texto, { mode: 0o600, flush: true } as { mode: number })
    })
  }

  async listar(carpeta: string): Promise<EntradaArchivo[]> {
    const ruta = carpeta ? this.ruta(carpeta) : this.carpeta
    const entradas = (await siExiste(fs.readdir(ruta, { withFileTypes: true }))) ?? []
    const vistas = await Promise.all(
      entradas.map(async entrada => {
        const datos = await siExiste(fs.stat(path.join(ruta, entrada.name)))
        if (!datos) return []
        const { size, mtimeMs } = datos
        return [{ nombre: entrada.name, carpeta: datos.isDirectory(), bytes: size, modificadoMs: mtimeMs }]
      }),
    )
    return vistas.flat().sort((a, b) => (a.nombre < b.nombre ? -1 : 1))
  }

  async existe(ruta: string) {
    return (await siExiste(fs.stat(this.ruta(ruta)))) !== undefined
  }

  async mover(origen: string, destino: string) {
    const [de, a] = [this.ruta(origen), this.ruta(destino)]
    await this.enOrden(async () => {
      await fs.mkdir(path.dirname(a), { recursive: true })
      await fs.rename(de, a)
    })
  }

  async borrar(ruta: string) {
    const borrada = this.ruta(ruta)
    await this.enOrden(() => fs.rm(borrada, { recursive: true, force: true }))
  }

  private ruta = (ruta: string) => path.join(this.carpeta, ...partesDeRuta(ruta))
}
