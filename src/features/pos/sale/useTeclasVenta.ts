/*
 * Binds the keyboard of the till and its scanner by handing `useAtajos` a list that is built anew
 * on each render from the state of `caja`. A key whose condition fails is spread in as an empty
 * array, so it is absent from the list and not merely hidden from the bar. The actions go to the
 * controller and its parts, or to the functions of `useManejoVenta`, which also move the cursor.
 * Since the hook runs while an observer renders, labels and conditions follow the sale.
 */
import { puedeCobrar } from '#business/drawer/puedeCobrar'
import { registrarGasto } from '#features/sales/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { retenerHastaAbrir } from '#nav/keyboard/retenerTeclas'
import { useAtajos } from '#nav/keyboard/useAtajos'
import type { ControladorVenta } from '../ControladorVenta'
import { continuarEnEspera, dejarEnEspera } from '../enEspera'
import { rotuloDeCobro, rotuloDeCotizar, seCotiza } from './BarraCobro'
import type { useManejoVenta } from './useManejoVenta'

/**
 * Pairs of key and label, turned into shortcuts at the end of the list. The last one is a way of
 * typing and no single key: `teclaDeLinea` has no action for it.
 */
const TECLAS_LINEA = [
  ['+', 'Una pieza más de la partida elegida'],
  ['-', 'Una pieza menos'],
  ['*', 'Escribir su cantidad'],
  ['/', 'Cambiar su precio'],
  ['Delete', 'Quitar la partida'],
  ['3*código', 'Tres piezas de lo que se escanea o escribe'],
] as const

/** The keys of the till, as its bar and the guide show them, and what a scanner reads. */
export function useTeclasVenta(
  caja: ControladorVenta,
  { enfocar, hojear, buscarCliente, agregarLibre, teclaDeLinea }: ReturnType<typeof useManejoVenta>,
  /** Somebody writes beside the articles. */
  escribeAlLado: boolean,
) {
  const { actual, buscador, piezas, cobro } = caja
  const { comprador } = actual
  useAtajos(
    10,
    [
      // What is typed while prices and stock are looked up answers the question that comes, and is no article.
      { tecla: 'F2', accion: () => retenerHastaAbrir(cobro.accionCobrar), etiqueta: rotuloDeCobro(caja) },
      ...(cobro.conFactura
        ? [
            {
              tecla: 'F2',
              ctrl: true,
              accion: () => retenerHastaAbrir(cobro.cobrarYFacturar),
              etiqueta: 'Cobrar y facturar',
              enBarra: false,
            },
          ]
        : []),
      ...(seCotiza(caja)
        ? [
            {
              tecla: 'F2',
              shift: true,
              accion: cobro.accionCotizar,
              etiqueta: rotuloDeCotizar(caja),
              enBarra: actual.esCotizacion,
            },
          ]
        : []),
      { tecla: 'F3', accion: enfocar, etiqueta: 'Buscar artículo', enBarra: 'Buscar' },
      {
        tecla: 'F4',
        accion: () => buscador.crearArticulo(),
        etiqueta: 'Nuevo producto',
        enBarra: puedeEditarArticulos(),
      },
      {
        tecla: 'F5',
        // A switch between two states, whose label names the one it leads to: with a buyer on
        // credit it reads "De contado" and sets `CONTADO`, otherwise it calls `fiar`.
        accion: () => (comprador.esCredito ? caja.cambiarFormaPago('CONTADO') : caja.fiar()),
        etiqueta: comprador.esCredito ? 'De contado' : 'A crédito',
        enBarra: caja.seFia,
      },
      // Whose debt it is stays so.
      { tecla: 'F6', accion: buscarCliente, etiqueta: 'Cliente', enBarra: !actual.notaCredito },
      // Out of a discount or a note, and not out of the till.
      ...(escribeAlLado
        ? [
            {
              tecla: 'Escape',
              accion: enfocar,
              etiqueta: 'Buscar artículo',
              alEscribir: true,
              enBarra: false,
            },
          ]
        : []),
      { tecla: 'F7', accion: caja.nuevaPestana, etiqueta: 'Otro ticket' },
      { tecla: 'F10', accion: agregarLibre, etiqueta: 'Producto libre' },
      ...(!actual.notaCredito
        ? [
            {
              tecla: 'F7',
              shift: true,
              accion: () => dejarEnEspera(caja),
              etiqueta: 'Dejar en espera',
              enBarra: false,
            },
          ]
        : []),
      {
        tecla: 'F7',
        ctrl: true,
        accion: () => continuarEnEspera(caja),
        etiqueta: 'Continuar venta en espera o cotización',
        enBarra: false,
      },
      ...(puedeCobrar()
        ? [
            {
              tecla: 'g',
              ctrl: true,
              accion: registrarGasto,
              etiqueta: 'Gasto',
              alEscribir: true,
              enBarra: false,
            },
          ]
        : []),
      ...(piezas.activas && buscador.falta
        ? [
            {
              tecla: 'p',
              ctrl: true,
              accion: () => piezas.registrarVentaPerdida(),
              etiqueta: 'Venta perdida',
              alEscribir: true,
            },
          ]
        : []),
      {
        tecla: 'PageDown',
        // A step relative to the open ticket: from index 1 it asks for 2, then puts the cursor in
        // the search.
        accion: () => hojear(1),
        etiqueta: 'Ticket siguiente',
        alEscribir: true,
        enBarra: false,
      },
      {
        tecla: 'PageUp',
        accion: () => hojear(-1),
        etiqueta: 'Ticket anterior',
        alEscribir: true,
        enBarra: false,
      },
      // In the empty search field they reach the line by themselves; here the guide tells of them.
      ...TECLAS_LINEA.map(([tecla, etiqueta]) => ({
        tecla,
        // The same function serves the empty search field, so a key does the same to the chosen
        // line from either place.
        accion: () => teclaDeLinea(tecla),
        etiqueta,
        enBarra: false,
      })),
    ],
    {
      titulo: 'Venta',
      // The cursor goes to the search before the code is looked up, so a scan made from another
      // field leaves that field first. What `escanear` returns is passed on to `useAtajos`.
      alEscanear: codigo => {
        enfocar()
        return buscador.escanear(codigo)
      },
    },
  )
}
