import fs from 'node:fs'
import path from 'node:path'
import type { CopiaBase, ResultadoCopia } from '#platform/BaseSqlite'
import { acompanantes } from './archivosBase'
import { versionGuardada } from './versionGuardada'

const msAlDia = 4 * 3600_000
/** Copies never take the last room of a disk: the shop needs it to sell. */
const bytesLibres = 500 * 1024 * 1024

/** How one file is copied: here, or in a thread that nobody waits for. */
export type Copiar = (ruta: string, destino: string) => Promise<boolean>

interface CopiaGuardada extends CopiaBase {
  ruta: string
  /** Which one it is. Their days don't tell: the clock may have been wrong. */
  vuelta: number
}

/**
 * The copies of the last days, in one folder for each database file. A folder that is there says that its
 * file was there too.
 */
export class CopiasBases {
  constructor(
    private carpeta: string,
    private diasGuardados = 7,
  ) {}

  conoce = (archivo: string) => fs.existsSync(this.de(archivo))

  anotar(archivo: string) {
    fs.mkdirSync(this.de(archivo), { recursive: true, mode: 0o700 })
    fs.rmSync(this.mudanza(archivo), { force: true })
  }

  olvidar(archivo: string) {
    fs.rmSync(this.de(archivo), { recursive: true, force: true })
  }

  /** `mover` gives the file its new name. Its copies follow, also where the power goes out in between. */
  mudar(origen: string, destino: string, mover: () => void) {
    if (this.conoce(origen)) fs.writeFileSync(this.mudanza(origen), destino)
    mover()
    this.terminarMudanza(origen)
  }

  /** For a file that is gone: perhaps it has only been moved. */
  terminarMudanza(origen: string) {
    const nota = this.mudanza(origen)
    if (!fs.existsSync(nota)) return
    const [de, a] = [this.de(origen), this.de(fs.readFileSync(nota, 'utf8'))]
    fs.mkdirSync(a, { recursive: true, mode: 0o700 })
    for (const nombre of fs.readdirSync(de))
      if (!fs.existsSync(path.join(a, nombre))) fs.renameSync(path.join(de, nombre), path.join(a, nombre))
    this.olvidar(origen)
  }

  /** The newest first. */
  listar(archivo: string): CopiaGuardada[] {
    if (!this.conoce(archivo)) return []
    return fs
      .readdirSync(this.de(archivo))
      .flatMap(nombre => {
        const [, dia, vuelta = 0] = /^(\d{4}-\d\d-\d\d)(?:\.(\d+))?\.db$/.exec(nombre) ?? []
        if (!dia) return []
        const ruta = path.join(this.de(archivo), nombre)
        const { size, mtimeMs } = fs.statSync(ruta)
        return { dia, vuelta: Number(vuelta), ruta, creadaMs: mtimeMs, bytes: size }
      })
      .sort((a, b) => b.vuelta - a.vuelta || (a.dia < b.dia ? 1 : -1))
  }

  /** Keeps a file that another one is about to replace: the last of them, for as long as the copies. */
  apartar(archivo: string, ruta: string) {
    this.borrarAnterior(archivo)
    const anterior = path.join(this.de(archivo), `anterior.${this.listar(archivo)[0]?.vuelta ?? 0}.db`)
    for (const fin of acompanantes) if (fs.existsSync(ruta + fin)) fs.renameSync(ruta + fin, anterior + fin)
    // It stays in its place, too, until the new one takes it in one step.
    if (fs.existsSync(ruta)) enlazar(ruta, anterior)
  }

  async copiar(archivo: string, ruta: string, copiar: Copiar, ahora = new Date()): Promise<ResultadoCopia> {
    const dia = diaLocal(ahora)
    const copias = this.listar(archivo)
    const [ultima] = copias
    const reciente = ultima?.dia === dia && Math.abs(ahora.getTime() - ultima.creadaMs) < msAlDia
    // Rows as an older program kept them are no use to a file that a newer one has brought to the present.
    if (reciente && versionGuardada(ultima.ruta) === versionGuardada(ruta)) return 'alDia'
    this.anotar(archivo)
    const bytes = fs.statSync(ruta).size
    const cabe = () => {
      const { bavail, bsize } = fs.statfsSync(this.carpeta)
      return bavail * bsize > bytes + bytesLibres
    }
    while (!cabe()) {
      if (copias.length < 2) return 'sinEspacio'
      fs.rmSync(copias.pop()!.ruta)
    }
    const vuelta = (ultima?.vuelta ?? 0) + 1
    if (!(await copiar(ruta, path.join(this.de(archivo), `${dia}.${vuelta}.db`)))) return 'danada'
    const [nueva, ...otras] = this.listar(archivo)
    const deOtroDia = otras.filter(copia => copia.dia !== nueva!.dia)
    const quedan = deOtroDia.slice(0, this.diasGuardados - 1)
    for (const copia of otras) if (!quedan.includes(copia)) fs.rmSync(copia.ruta)
    if (deOtroDia.length >= this.diasGuardados) this.borrarAnterior(archivo, (quedan.at(-1) ?? nueva!).vuelta)
    return 'hecha'
  }

  /** What was replaced; with `desde` only where all copies are newer. */
  private borrarAnterior(archivo: string, desde = Number.POSITIVE_INFINITY) {
    for (const nombre of fs.readdirSync(this.de(archivo))) {
      const partes = /^anterior(?:\.(\d+))?\.db/.exec(nombre)
      if (partes && Number(partes[1] ?? 0) < desde) fs.rmSync(path.join(this.de(archivo), nombre))
    }
  }

  private mudanza = (archivo: string) => path.join(this.de(archivo), 'movida')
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
