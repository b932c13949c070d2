import { execFile } from 'node:child_process'
import fs from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import type { Maquina } from '../anfitrion/FuncionesAnfitrion'
import type { Impresora, ResultadoImpresion } from '../Sistema'
import { tiposRed } from './tiposRed'

const enWindows = process.platform === 'win32'

/** Runs a program of the system, never through a shell; what it can't do is an error with its own words. */
function correr(
  programa: string,
  args: string[],
  entrada?: Uint8Array,
  env: NodeJS.ProcessEnv = {},
): Promise<string> {
  return new Promise((cumplir, rechazar) => {
    const opciones = { env: { ...process.env, LC_ALL: 'C', ...env }, timeout: 60_000, windowsHide: true }
    const hijo = execFile(programa, args, opciones, (error, salida, errores) =>
      error ? rechazar(new Error(errores.trim() || error.message)) : cumplir(salida),
    )
    hijo.stdin?.on('error', () => {}).end(entrada)
  })
}

const powershell = (orden: string, env?: NodeJS.ProcessEnv) =>
  correr('powershell', ['-NoProfile', '-NonInteractive', '-Command', orden], undefined, env)

export class MaquinaNode implements Maquina {
  async tiposRed() {
    return tiposRed()
  }

  /** None where the system has no printing at all. */
  async impresoras(): Promise<Impresora[]> {
    try {
      return enWindows ? await impresorasWindows() : await impresorasCups()
    } catch {
      return []
    }
  }

  async imprimirPdf(
    pdf: Uint8Array,
    { titulo, impresora, copias = 1 }: { titulo: string; impresora: string; copias?: number },
  ): Promise<ResultadoImpresion> {
    const conocidas = await this.impresoras()
    if (!conocidas.some(i => i.nombre === impresora))
      return { impreso: false, motivo: `La impresora "${impresora}" no está instalada en este equipo.` }
    try {
      if (enWindows) await imprimirWindows(pdf, impresora, copias)
      else await correr('lp', ['-d', impresora, '-n', String(copias), '-t', titulo], pdf)
      return { impreso: true }
    } catch (error) {
      return { impreso: false, motivo: `No se pudo imprimir en "${impresora}": ${(error as Error).message}` }
    }
  }
}

async function impresorasCups(): Promise<Impresora[]> {
  const [nombres, defecto] = await Promise.all([
    correr('lpstat', ['-e']),
    correr('lpstat', ['-d']).catch(() => ''),
  ])
  const predeterminada = /: *(\S+)/.exec(defecto)?.[1]
  return nombres
    .split('\n')
    .filter(Boolean)
    .map(nombre => ({ nombre, predeterminada: nombre === predeterminada }))
}

async function impresorasWindows(): Promise<Impresora[]> {
  const salida = await powershell(
    'ConvertTo-Json @(Get-CimInstance Win32_Printer | Select-Object Name, Default)',
  )
  const lista = JSON.parse(salida) as { Name: string; Default: boolean }[]
  return lista.map(({ Name, Default }) => ({ nombre: Name, predeterminada: Default }))
}

/** Windows prints a PDF through the program that opens them, where that program can. */
async function imprimirWindows(pdf: Uint8Array, impresora: string, copias: number) {
  const carpeta = await fs.mkdtemp(path.join(os.tmpdir(), 'tiendora-'))
  const archivo = path.join(carpeta, 'documento.pdf')
  await fs.writeFile(archivo, pdf)
  // Names travel as variables, so that nothing in them is read as a command.
  const orden = `Start-Process -FilePath $env:ARCHIVO -Verb PrintTo -ArgumentList ('"' + $env:IMPRESORA + '"') -ErrorAction Stop`
  try {
    for (let i = 0; i < copias; i++) await powershell(orden, { ARCHIVO: archivo, IMPRESORA: impresora })
  } finally {
    // The other program reads the file after the command has ended.
    setTimeout(() => void fs.rm(carpeta, { recursive: true, force: true }), 120_000).unref()
  }
}
