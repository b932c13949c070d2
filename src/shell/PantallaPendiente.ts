import { leerJson, leerObjetos } from '#data/database/valores'
import type { Entrada } from '#nav/routes/Entrada'
import { tituloDeRuta } from '#nav/routes/lugares'
import { esRutaModalCompleta, esRutaRaiz, leerRuta, rutaBase } from '#nav/routes/rutas'
import { plataforma } from '#platform/Plataforma'
import { claveBorrador, nombreDeBorrador } from '#ui/forms/borradores'

/** A half-done screen that the user left to come back to it later. */
export interface PantallaPendiente {
  readonly id: string
  readonly tipo: string
  readonly titulo: string
  readonly subtitulo: string
  /** Path, without query. None: a dialog, which waits only as long as the program runs. */
  readonly ruta: string
  /** Which record it works on. */
  readonly claveRecurso: string
  readonly actualizadoEnMs: number
  /** With which it opens again; under `borrador` the key of the settings that holds what was done there. */
  readonly args: Readonly<Record<string, unknown>>
}

export const MAXIMO_PENDIENTES = 10
/** Of a `Formulario`. */
export const TIPO_FORMULARIO = 'formulario'

const IDENTIFICADORES =
  'idArticulo idCliente idProveedor idPedido idVenta idIngreso idDeuda idAhorro idServicio idConteo idLicencia idGarantia idUnidad idDevolucion'.split(
    ' ',
  )

const texto = (valor: unknown) => String(valor ?? '').trim()

export function clavePantallaPendiente(ruta: string, args: Readonly<Record<string, unknown>>): string {
  const base = rutaBase(ruta)
  const id = IDENTIFICADORES.map(nombre => texto(args[nombre])).find(valor => valor && valor !== 'null')
  return id ? `${base}::${id}` : base || 'activo'
}

/** The page that adds a record changes the one that its address names. */
const tituloDePagina = (ruta: string, { id }: Entrada['consulta']) =>
  id ? tituloDeRuta(ruta).replace(/^Agregar /, 'Editar ') : tituloDeRuta(ruta)

/** Only what survives being written down; objects of the page that opened it don't. */
function argumentosSimples(argumentos: unknown): Record<string, unknown> {
  const simple = (valor: unknown) =>
    valor === null ||
    ['number', 'string', 'boolean'].includes(typeof valor) ||
    Array.isArray(valor) ||
    (typeof valor === 'object' && Object.getPrototypeOf(valor) === Object.prototype)
  const entradas =
    argumentos && typeof argumentos === 'object' && !Array.isArray(argumentos)
      ? Object.entries(argumentos)
      : []
  return Object.fromEntries(
    entradas.filter(
      ([clave, valor]) =>
        clave && !['restaurarPendiente', 'idTareaPendiente'].includes(clave) && simple(valor),
    ),
  )
}

/** How a screen enters the list: as it describes itself, and for the rest by its route. */
export function pendienteDeEntrada(entrada: Entrada): Omit<PantallaPendiente, 'id' | 'actualizadoEnMs'> {
  const propio = entrada.alDejarPendiente?.() ?? {}
  const ruta = rutaBase(propio.ruta ?? (entrada.esPagina ? entrada.nombre : ''))
  const { consulta } = entrada
  const args = {
    ...(propio.args ?? argumentosSimples(entrada.argumentos)),
    // Its address names the record that it works on.
    ...(Object.keys(consulta).length > 0 && { consulta }),
  }
  const [clave, valor] = Object.entries(args).find(([k, v]) => v != null && k !== 'consulta') ?? []
  return {
    tipo: propio.tipo ?? 'ruta_apilada',
    titulo: propio.titulo || tituloDePagina(ruta, consulta),
    subtitulo: propio.subtitulo || (clave ? `${clave}: ${valor}` : 'En segundo plano'),
    ruta,
    claveRecurso: propio.claveRecurso ?? clavePantallaPendiente(ruta, args),
    args: { ...args, restaurarPendiente: true },
  }
}

export const mismaClavePendiente = (
  a: Pick<PantallaPendiente, 'tipo' | 'claveRecurso'>,
  b: Pick<PantallaPendiente, 'tipo' | 'claveRecurso'>,
) => `${a.tipo}::${a.claveRecurso}` === `${b.tipo}::${b.claveRecurso}`

/** Reads the stored list, newest first; what can't be resumed is left out. */
export function leerPendientes(json: unknown): PantallaPendiente[] {
  return leerObjetos(leerJson(json))
    .map(fila => ({
      id: texto(fila.id),
      tipo: texto(fila.tipo),
      titulo: texto(fila.titulo),
      subtitulo: texto(fila.subtitulo),
      ruta: texto(fila.ruta),
      claveRecurso: texto(fila.claveRecurso),
      actualizadoEnMs: Number(fila.actualizadoEnMs) || 0,
      args: fila.args && typeof fila.args === 'object' ? (fila.args as Record<string, unknown>) : {},
    }))
    .filter(({ id, ruta }) => id && !esRutaRaiz(ruta) && !esRutaModalCompleta(ruta))
    .sort((a, b) => b.actualizadoEnMs - a.actualizadoEnMs)
}

/** A form whose program ended while it was open: what was typed is kept under its address. */
export function pendienteDeBorrador(direccion: string): Omit<PantallaPendiente, 'id' | 'actualizadoEnMs'> {
  const { nombre, consulta } = leerRuta(direccion)
  return {
    tipo: TIPO_FORMULARIO,
    titulo: tituloDePagina(nombre, consulta),
    subtitulo: nombreDeBorrador(plataforma().preferencias.leer(claveBorrador(direccion))) || 'Sin guardar',
    ruta: nombre,
    claveRecurso: direccion,
    args: { consulta, restaurarPendiente: true },
  }
}
