/*
 * Takes one filled shop folder, new or given, runs the chosen measurements one after the other and
 * prints their figures as a table. Each measurement gets the shop's data, the browser and two
 * factories, one that copies the folder and one that starts a host on such a copy or on nothing.
 * Hosts are collected as they are made, and at the end the browser closes before they and the
 * working folder are removed.
 */
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { chromium } from '@playwright/test'
import { Tienda } from '../e2e/Tienda'
import { navegadoresInstalados } from '../host/navegadores.mjs'
import { leerDatos, llenarCarpeta } from './llenarCarpeta'
import type { Banco, Cifra, Medida } from './Medida'

/** They take minutes: only who names them gets them. */
const LENTAS = new Set(['diezAnios'])
const MS_POR_MEDIDA = 30 * 60_000

/**
 * Runs all measurements, or those whose names hold one of `elegidas`, and prints them as one table. `hecha` is a folder
 * that `llenarCarpeta` has filled before.
 */
export async function medir(elegidas: readonly string[], hecha?: string) {
  const trabajo = fs.mkdtempSync(path.join(os.tmpdir(), 'tiendora-medidas-'))
  const executablePath = process.env.CHROME_PATH || navegadoresInstalados()[0] || chromium.executablePath()
  const navegador = await chromium.launch({ executablePath })
  const hosts: Tienda[] = []
  try {
    console.log('Generando la tienda…')
    const llena = hecha ?? path.join(trabajo, 'llena')
    const datos = hecha ? leerDatos(hecha) : await llenarCarpeta(llena)
    let copias = 0
    const carpeta = () => {
      const copia = path.join(trabajo, `copia-${++copias}`)
      // `COPYFILE_FICLONE` shares the blocks where the file system can do so and makes a plain
      // copy elsewhere.
      fs.cpSync(llena, copia, { recursive: true, mode: fs.constants.COPYFILE_FICLONE })
      return copia
    }
    const host: Banco['host'] = async ({ vacio } = { vacio: false }) => {
      const tienda = new Tienda(vacio ? undefined : carpeta())
      // Noted before it starts, so that a host whose start fails is still removed at the end.
      hosts.push(tienda)
      await tienda.iniciar()
      return tienda
    }
    const cifras: Cifra[] = []
    for (const [archivo, cargar] of Object.entries(
      import.meta.glob<Medida>('./medidas/*.ts', { import: 'default' }),
    )) {
      const nombre = path.basename(archivo, '.ts')
      // A part of a name is enough: 'sinc' chooses `sincronizar`. Once names are given, `LENTAS`
      // no longer counts.
      if (elegidas.length ? !elegidas.some(elegida => nombre.includes(elegida)) : LENTAS.has(nombre)) continue
      console.log(`Midiendo ${nombre}…`)
      const medida = await cargar()
      const banco = { datos, carpeta, host, navegador, chromium: executablePath }
      // One that fails or never ends takes nothing from the others.
      cifras.push(
        ...(await conLimite(medida(banco)).catch(({ message }: Error) => [
          { nombre, cifra: `no se pudo medir: ${message.split('\n')[0]}` },
        ])),
      )
    }
    imprimir(cifras)
  } finally {
    await navegador.close()
    for (const tienda of hosts) await tienda.borrar()
    fs.rmSync(trabajo, { recursive: true, force: true })
  }
}

function conLimite<T>(medida: Promise<T>): Promise<T> {
  // `unref` lets the process end without waiting up to thirty minutes for a timer that nobody
  // needs any more.
  const tarde = new Promise<never>((_, fallar) =>
    setTimeout(() => fallar(new Error('no terminó a tiempo')), MS_POR_MEDIDA).unref(),
  )
  return Promise.race([medida, tarde])
}

function imprimir(cifras: readonly Cifra[]) {
  const filas = [
    ['Qué', 'Tiendora', 'Alternativa'],
    ...cifras.map(({ nombre, cifra, alternativa = '' }) => [nombre, cifra, alternativa]),
  ]
  // Measured before the line of dashes goes in, because the dashes take their length from these
  // widths.
  const anchos = [0, 1, 2].map(i => Math.max(...filas.map(fila => fila[i]!.length)))
  filas.splice(
    1,
    0,
    anchos.map(ancho => '─'.repeat(ancho)),
  )
  for (const fila of filas) console.log(fila.map((celda, i) => celda.padEnd(anchos[i]!)).join('  '))
}
