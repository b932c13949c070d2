import path from 'node:path'
import { carpetaDatos } from './carpetaDatos'

export interface Opciones {
  puerto: number
  datos: string
  abrir: boolean
  /** Opens what faces the customer, in place of the program. */
  pantallaCliente?: true
  /** Address of a cloud other than the one that this machine is set up for. */
  nube?: string
  /** What isn't for the host goes to the page, as it was given. */
  pagina: string[]
}

export function leerOpciones(argumentos: readonly string[]): Opciones {
  const opciones: Opciones = { puerto: 0, datos: carpetaDatos(), abrir: true, pagina: [] }
  const resto = [...argumentos]
  for (let argumento = resto.shift(); argumento !== undefined; argumento = resto.shift()) {
    const [nombre, directo] = argumento.split(/=(.*)/s)
    const valor = () => directo ?? resto.shift() ?? ''
    if (argumento === '--pantalla-cliente') opciones.pantallaCliente = true
    else if (argumento === '--sin-abrir') opciones.abrir = false
    else if (nombre === '--puerto') opciones.puerto = leerPuerto(valor())
    else if (nombre === '--nube') opciones.nube = valor()
    else if (nombre === '--datos') opciones.datos = leerCarpeta(valor())
    else opciones.pagina.push(argumento)
  }
  return opciones
}

function leerPuerto(texto: string): number {
  const puerto = Number(texto)
  if (!/^\d+$/.test(texto) || puerto > 65535)
    throw new Error(`--puerto pide un número de 0 a 65535, no "${texto}"`)
  return puerto
}

function leerCarpeta(texto: string): string {
  if (!texto) throw new Error('--datos pide una carpeta')
  return path.resolve(process.env.INIT_CWD ?? '.', texto)
}
