import type { Cliente } from '#business/customer/Cliente'
import type { AbonoCobrado } from '#business/document/AbonoVenta'
import { esDeCinta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { fechaDeUuid } from '#data/database/ids'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { esParaMi, veEquipo } from '../exigirSuyo'
import { type Cita, obtenerListaCitas } from '../ListaCitas'
import { type Hoja, obtenerListaHojas } from '../ListaHojas'
import { obtenerSeguimientos, type Seguimiento } from '../ListaSeguimientos'

/** What the business knows of one customer, as lists. */
export class ExpedienteCliente {
  readonly ventas: ListaFiltrada<ResumenVenta>
  readonly abonos: ListaFiltrada<AbonoCobrado>
  readonly seguimientos: ListaFiltrada<Seguimiento>
  readonly citas: ListaFiltrada<Cita>
  readonly hojas: ListaFiltrada<Hoja>

  constructor({ idUuid, idCliente }: Cliente) {
    const ventas = buscar('ListaVentas')
    this.ventas = new ListaFiltrada({
      fuente: () => ({
        todos: ventas.deCliente(idCliente).filter(venta => !esDeCinta(venta)),
        cargada: ventas.cargada,
      }),
      texto: ({ folio, tipoDocumento, total }) => [folio, tipoDocumento, total],
      fecha: ({ fechaDocumento }) => fechaDocumento,
      ordenes: ultimos(({ fechaDocumento }: ResumenVenta) => fechaDocumento),
    })
    this.abonos = new ListaFiltrada({
      fuente: () => ({
        todos: ventas.deCliente(idCliente).flatMap(venta => ventas.abonosDe(venta)),
        cargada: ventas.cargada,
      }),
      texto: ({ folioVenta, abono }) => [folioVenta, abono.metodoPago, abono.montoAbono],
      fecha: ({ abono }) => abono.fechaAbono,
      ordenes: ultimos(({ abono }: AbonoCobrado) => abono.fechaAbono),
    })
    this.seguimientos = new ListaFiltrada({
      fuente: () => ({
        todos: obtenerSeguimientos().por('cliente', idUuid),
        cargada: obtenerSeguimientos().cargada,
      }),
      texto: ({ titulo, detalle }) => [titulo, detalle],
      ordenes: ultimos(({ idUuid }: Seguimiento) => fechaDeUuid(idUuid)),
    })
    this.citas = new ListaFiltrada({
      fuente: () => ({
        todos: obtenerListaCitas()
          .por('cliente', idUuid)
          .filter(({ persona }) => esParaMi(persona) || veEquipo('pag.crm.agenda.equipo')),
        cargada: obtenerListaCitas().cargada,
      }),
      texto: ({ titulo, notas }) => [titulo, notas],
      ordenes: ultimos(({ inicio }: Cita) => inicio),
    })
    this.hojas = new ListaFiltrada({
      fuente: () => ({
        todos: obtenerListaHojas()
          .por('cliente', idUuid)
          .filter(({ persona }) => esParaMi(persona) || veEquipo('pag.crm.hojas.equipo')),
        cargada: obtenerListaHojas().cargada,
      }),
      texto: ({ titulo, descripcion }) => [titulo, descripcion],
      ordenes: ultimos(({ idUuid }: Hoja) => fechaDeUuid(idUuid)),
    })
  }
}

const ultimos = <T>(
  por: (registro: T) => unknown,
): Record<string, { etiqueta: string; por: typeof por; descendente: true }> => ({
  ultimos: { etiqueta: 'Primero lo último', por, descendente: true },
})
