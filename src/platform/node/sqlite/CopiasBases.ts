import fs from 'node:fs'
import path from 'node:path'
import type { CopiaBase, ResultadoCopia } from '#platform/BaseSqlite'
import { acompanantes, borrarBase } from './copiarBase'

const diasGuardados = 7
const msAlDia = 4 * 3600_000
/** Copies never take the last room of a disk: the shop needs it to sell. */
const bytesLibres = 500 * 1024 * 1024

/** How one file is copied: here, or in a thread that nobody waits for. */
export type Copiar = (ruta: string, destino: string) => Promise<boolean>

/**
 * The copies of the last seven days, in one folder for each database file. A folder that is there says that its
 * file was there too.
 */
export class CopiasBases {
  constructor(private carpeta: string) {}

  conoce = (archivo: string) => fs.existsSync(this.de(archivo))

  anotar(archivo: string) {
    fs.mkdirSync(this.de(archivo), { recursive: true, mode: 0o700 })
  }

  olvidar(archivo: string) {
    fs.rmSync(this.de(archivo), { recursive: true, force: true })
  }

  mover(origen: string, destino: string) {
    if (this.conoce(origen)) fs.renameSync(this.de(origen), this.de(destino))
  }

  listar(archivo: string): CopiaBase[] {
    if (!this.conoce(archivo)) return []
    return fs
      .readdirSync(this.de(archivo))
      .flatMap(nombre => /^(\d{4}-\d\d-\d\d)\.db$/.exec(nombre)?.[1] ?? [])
      .sort()
      .reverse()
      .map(dia => {
        const { size, mtimeMs } = fs.statSync(this.ruta(archivo, dia))
        return { dia, creadaMs: mtimeMs, bytes: size }
      })
  }

  ruta = (archivo: string, dia: string) => path.join(this.de(archivo), `${dia}.db`)

  /** Keeps a file that another one is about to replace: the last of them, for as long as the copies. */
  apartar(archivo: string, ruta: string) {
    borrarBase(this.anterior(archivo))
    for (const fin of acompanantes)
      if (fs.existsSync(ruta + fin)) fs.renameSync(ruta + fin, this.anterior(archivo) + fin)
    // It stays in its place, too, until the new one takes it in one step.
    if (fs.existsSync(ruta)) enlazar(ruta, this.anterior(archivo))
  }

  async copiar(archivo: string, ruta: string, copiar: Copiar, ahora = new Date()): Promise<ResultadoCopia> {
    const dia = diaLocal(ahora)
    const copias = this.listar(archivo)
    const deHoy = copias.find(copia => copia.dia === dia)
    if (deHoy && ahora.getTime() - deHoy.creadaMs < msAlDia) return 'alDia'
    this.anotar(archivo)
    const bytes = fs.statSync(ruta).size
    const cabe = () => {
      const { bavail, bsize } = fs.statfsSync(this.carpeta)
      return bavail * bsize > bytes + bytesLibres
    }
    while (!cabe()) {
      if (copias.length < 2) return 'sinEspacio'
      fs.rmSync(this.ruta(archivo, copias.pop()!.dia))
    }
    if (!(await copiar(ruta, this.ruta(archivo, dia)))) return 'danada'
    for (const { dia: vieja } of this.listar(archivo).slice(diasGuardados))
      fs.rmSync(this.ruta(archivo, vieja))
    const anterior = fs.statSync(this.anterior(archivo), { throwIfNoEntry: false })
    if (anterior && ahora.getTime() - anterior.ctimeMs > diasGuardados * 24 * 3600_000)
      borrarBase(this.anterior(archivo))
    return 'hecha'
  }

  private anterior = (archivo: string) => path.join(this.de(archivo), 'anterior.db')
  private de = (archivo: string) => path.join(this.carpeta, archivo)
}

function enlazar(ruta: string, destino: string) {
  try {
    fs.linkSync(ruta, destino)
  } catch {
    // Not every disk can give a file two names.
    fs.copyFileSync(ruta, destino)
  }
}

const diaLocal = (fecha: Date) =>
  [fecha.getFullYear(), fecha.getMonth() + 1, fecha.getDate()]
    .map(parte => String(parte).padStart(2, '0'))
    .join('-')
