/*
 * Turns a pasted or opened parts catalogue into rows the general product import can work with.
 * Reading turns invoices away, waits for the shop's articles and part sheets, lets leerCatalogo
 * make the rows, and then adds a warning about customer-level prices. The same matching links a
 * row to its product in that warning and in the import itself, while the sheet's columns and codes
 * travel beside the product data.
 */
import type { DatosFicha } from '#business/article/FichaRefaccion'
import { sinHuecos } from '#data/database/valores'
import {
  avisoDePrecios,
  ImportacionProductos,
  type ListaDeProductos,
} from '#features/catalogue/import/puertas'
import { buscar } from '#registry'
import { compararNombres } from '#ui/text/compararNombres'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { aparteDeFicha } from './aparteDeFicha'
import { hallarPieza } from './hallarPieza'
import { type FilaCatalogo, HOJAS_CATALOGO, leerCatalogo, type PiezaDeLista } from './leerCatalogo'

/** Only what the list tells. */
const columnasDe = (pieza: PiezaDeLista): Partial<DatosFicha> =>
  Object.fromEntries(
    Object.entries({
      numero_parte: pieza.numeroParte,
      marca_pieza: pieza.marcaPieza,
      oem_principal: pieza.oemPrincipal,
      precio_mecanico: pieza.precioMecanico,
      precio_taller: pieza.precioTaller,
    }).filter(([, valor]) => valor),
  )

/**
 * A doubtful match comes back as undefined, just like no match, so such a row is handled as a part
 * the shop doesn't have.
 */
const hallar = ({ datos: { codigoBarras, sku }, pieza }: FilaCatalogo) =>
  hallarPieza({
    ...pieza,
    nombre: pieza.enLista,
    codigos: [codigoBarras, sku].flatMap(codigo => codigo || []),
  })

function* conSuPieza(filas: readonly FilaCatalogo[]) {
  for (const fila of filas) {
    const { precioMecanico: mecanico, precioTaller: taller } = fila.pieza
    yield { visto: hallar(fila), datos: fila.datos, gremio: sinHuecos({ mecanico, taller }) }
  }
}

/** An invoice was pasted here, and not beside the list that it belongs to. */
const ES_FACTURA = {
  filas: [],
  errores: [{ fila: 0, mensaje: 'Esto es una factura: pégala en «Actualizar lista mayorista / XML».' }],
  columnasSinUso: [],
}

const CATALOGO: ListaDeProductos<FilaCatalogo> = {
  titulo: 'Importar catálogo de refacciones',
  ayuda:
    'Hasta 50,000 piezas, con sus columnas en cualquier orden. Elige el archivo, o copia las filas y pégalas aquí. Primero ves una vista previa; nada se guarda hasta que importes.',
  plantilla: { nombreArchivo: 'plantilla_refacciones_tiendora', hojas: HOJAS_CATALOGO },
  sePega: true,
  diario: 'refacciones',
  // Both loads must finish before leerCatalogo starts, because its rows look up articles and
  // sheets without waiting; on a half-loaded index, parts the shop owns would pass for new ones.
  leer: async (tabla, elegidas) => {
    if (tabla[0]?.[0]?.startsWith('<')) return ES_FACTURA
    await Promise.all([buscar('ListaArticulos').carga, obtenerRefacciones().cargar()])
    const lectura = await leerCatalogo(tabla, elegidas)
    const aviso = await avisoDePrecios(conSuPieza(lectura.filas))
    return aviso ? { ...lectura, avisos: [...(lectura.avisos ?? []), aviso] } : lectura
  },
  hallar,
  // Gives for example "WAGNER GP-1593 — Balata Wagner"; the list's own name follows only where it
  // differs from the shop's.
  nombre: ({ pieza: { marcaPieza, numeroParte, porEmpaque, enLista } }, nombre) =>
    `${[marcaPieza, numeroParte].filter(Boolean).join(' ')} — ${nombre}${enLista && compararNombres(enLista, nombre) !== 0 ? ` (en la lista: ${enLista})` : ''}${porEmpaque ? ' (su costo no cambia: se compra por empaque)' : ''}`,
  aparte: aparteDeFicha(({ pieza }) => ({ columnas: columnasDe(pieza), codigos: pieza.codigos })),
}

export const nuevaImportacionCatalogo = () => new ImportacionProductos(CATALOGO)
