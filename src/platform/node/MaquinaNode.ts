/*
 * Lists the printers of this machine and prints PDFs or raw bytes on them, through lpstat and lp,
 * or through PowerShell on Windows. Both print methods pass one gate, which lists the printers
 * afresh, refuses an unlisted name and turns a thrown error into a result with a reason. Programs
 * run through one helper that resolves with standard output or rejects with the program's own
 * error text. On Windows the bytes first go to a file in a temporary folder, and each way of
 * printing decides when that folder can go.
 */
import { execFile } from 'node:child_process'
import fs from 'node:fs/promises'
import os from 'node:os'
import path from 'node:path'
import type { Maquina } from '../host/FuncionesAnfitrion'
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
    // LC_ALL keeps the programs' wording independent of the user's language, and the caller's
    // variables come last, so they win. A run of more than 60 seconds is killed and rejects.
    const opciones = { env: { ...process.env, LC_ALL: 'C', ...env }, timeout: 60_000, windowsHide: true }
    const hijo = execFile(programa, args, opciones, (error, salida, errores) =>
      error ? rechazar(new Error(errores.trim() || error.message)) : cumplir(salida),
    )
    // A program that exits without reading its input breaks the pipe, and that stream error would
    // end this process if nobody listened; the callback above reports the failure instead. The
    // input is ended even without bytes, or a program that reads to the end would wait.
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
      // The await is needed: a promise returned as it is would reject outside this try.
      return enWindows ? await impresorasWindows() : await impresorasCups()
    } catch {
      return []
    }
  }

  async imprimirPdf(
    pdf: Uint8Array,
    { titulo, impresora, copias = 1 }: { titulo: string; impresora: string; copias?: number },
  ): Promise<ResultadoImpresion> {
    return this.enImpresora(impresora, () =>
      enWindows
        ? imprimirWindows(pdf, impresora, copias)
        : correr('lp', ['-d', impresora, '-n', String(copias), '-t', titulo], pdf),
    )
  }

  async imprimirCrudo(impresora: string, bytes: Uint8Array): Promise<ResultadoImpresion> {
    return this.enImpresora(impresora, () =>
      enWindows ? crudoWindows(bytes, impresora) : correr('lp', ['-d', impresora, '-o', 'raw'], bytes),
    )
  }

  /** Only printers that the system knows, so that a name is never anything else. */
  private async enImpresora(
    impresora: string,
    imprimir: () => Promise<unknown>,
  ): Promise<ResultadoImpresion> {
    // Asked again for each job, so a printer added or removed meanwhile counts. A listing that
    // fails is empty, and then the job is refused as not installed.
    const conocidas = await this.impresoras()
    if (!conocidas.some(i => i.nombre === impresora))
      return { impreso: false, motivo: `La impresora "${impresora}" no está instalada en este equipo.` }
    try {
      await imprimir()
      return { impreso: true }
    } catch (error) {
      return {
        impreso: false,
        motivo: `No se pudo imprimir en "${impresora}": ${(error as Error).message}`,
        ...(error instanceof ErrorSinPrograma && { sinPrograma: true }),
      }
    }
  }
}

async function impresorasCups(): Promise<Impresora[]> {
  // Only the names are required: if the question for the default fails, its empty text leaves each
  // printer unmarked, while a failed list of names rejects.
  const [nombres, defecto] = await Promise.all([
    correr('lpstat', ['-e']),
    correr('lpstat', ['-d']).catch(() => ''),
  ])
  // Takes "Oficina" from "system default destination: Oficina". A text without a colon gives
  // undefined, which equals no name.
  const predeterminada = /: *(\S+)/.exec(defecto)?.[1]
  return nombres
    .split('\n')
    .filter(Boolean)
    .map(nombre => ({ nombre, predeterminada: nombre === predeterminada }))
}

async function impresorasWindows(): Promise<Impresora[]> {
  // Passed as an argument and not through the pipe, the array stays a list in the JSON even with a
  // single printer, as the map below needs.
  const salida = await powershell(
    'ConvertTo-Json @(Get-CimInstance Win32_Printer | Select-Object Name, Default)',
  )
  const lista = JSON.parse(salida) as { Name: string; Default: boolean }[]
  return lista.map(({ Name, Default }) => ({ nombre: Name, predeterminada: Default }))
}

/**
 * A new folder for each call lets two jobs use the same file name at once, and removing the folder
 * takes the file with it.
 */
async function archivoTemporal(nombre: string, contenido: Uint8Array) {
  const carpeta = await fs.mkdtemp(path.join(os.tmpdir(), 'tiendora-'))
  const archivo = path.join(carpeta, nombre)
  await fs.writeFile(archivo, contenido)
  return { archivo, quitar: () => fs.rm(carpeta, { recursive: true, force: true }) }
}

class ErrorSinPrograma extends Error {}

/** Windows prints a PDF through the program that opens them, where that program can: the one that it comes with can't. */
async function imprimirWindows(pdf: Uint8Array, impresora: string, copias: number) {
  const { archivo, quitar } = await archivoTemporal('documento.pdf', pdf)
  // Names travel as variables, so that nothing in them is read as a command.
  const orden = `Start-Process -FilePath $env:ARCHIVO -Verb PrintTo -ArgumentList ('"' + $env:IMPRESORA + '"') -ErrorAction Stop`
  // One command for each copy, one after the other: if the second of three fails, the first has
  // already been handed over and the third isn't tried.
  try {
    for (let i = 0; i < copias; i++) await powershell(orden, { ARCHIVO: archivo, IMPRESORA: impresora })
  } catch (error) {
    // This class is how the gate tells that the opening program failed, and so sets sinPrograma in
    // the result.
    throw new ErrorSinPrograma((error as Error).message, { cause: error })
  } finally {
    // The other program reads the file after the command has ended.
    setTimeout(() => void quitar(), 120_000).unref()
  }
}

/** The spooler's own calls: Windows has no program that hands it bytes as they are. */
const COLA_WINDOWS = `
Add-Type -TypeDefinition @'
using System;
using System.ComponentModel;
using System.IO;
using System.Runtime.InteropServices;
public static class Cola {
  [StructLayout(LayoutKind.Sequential, CharSet = CharSet.Unicode)]
  struct Documento { public string Nombre; public string Salida; public string Tipo; }
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern bool OpenPrinterW(string nombre, out IntPtr cola, IntPtr opciones);
  [DllImport("winspool.drv", CharSet = CharSet.Unicode, SetLastError = true)]
  static extern int StartDocPrinterW(IntPtr cola, int nivel, ref Documento documento);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool WritePrinter(IntPtr cola, byte[] bytes, int cuantos, out int escritos);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool EndDocPrinter(IntPtr cola);
  [DllImport("winspool.drv", SetLastError = true)]
  static extern bool ClosePrinter(IntPtr cola);
  static void Exigir(bool hecho) { if (!hecho) throw new Win32Exception(Marshal.GetLastWin32Error()); }
  public static void Enviar(string impresora, string archivo) {
    byte[] bytes = File.ReadAllBytes(archivo);
    IntPtr cola;
    Exigir(OpenPrinterW(impresora, out cola, IntPtr.Zero));
    try {
      Documento documento = new Documento { Nombre = "Tiendora", Tipo = "RAW" };
      Exigir(StartDocPrinterW(cola, 1, ref documento) != 0);
      int escritos;
      Exigir(WritePrinter(cola, bytes, bytes.Length, out escritos) && escritos == bytes.Length);
      Exigir(EndDocPrinter(cola));
    } finally { ClosePrinter(cola); }
  }
}
'@
[Cola]::Enviar($env:IMPRESORA, $env:ARCHIVO)`

/**
 * Unlike the PDF, the file is read whole before the command ends, so the folder can be removed as
 * soon as it returns.
 */
async function crudoWindows(bytes: Uint8Array, impresora: string) {
  const { archivo, quitar } = await archivoTemporal('ticket.bin', bytes)
  try {
    // With 'Stop' an error in the script ends it as failed, so the run rejects and isn't taken for
    // printed. The constant begins with a line break, which separates it from this assignment.
    await powershell(`$ErrorActionPreference = 'Stop'${COLA_WINDOWS}`, {
      ARCHIVO: archivo,
      IMPRESORA: impresora,
    })
  } finally {
    await quitar()
  }
}
