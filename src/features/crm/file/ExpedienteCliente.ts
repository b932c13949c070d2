import { makeAutoObservable, runInAction } from 'mobx'
import type { Cliente } from '#business/customer/Cliente'
import type { AbonoCobrado } from '#business/document/AbonoVenta'
import { esDeCinta, estaCancelada, esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { folioDeUuid, nacimientoDe } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { esParaMi, veEquipo } from '../exigirSuyo'
import { type Cita, obtenerListaCitas, puedeCambiarCita } from '../ListaCitas'
import { fechaDeHoja, type Hoja, hechaEn, nuevasPrimero, obtenerListaHojas } from '../ListaHojas'
import { obtenerSeguimientos, type Seguimiento } from '../ListaSeguimientos'

/** Whether a list has been read, or can't be. */
const comoEsta = ({ cargada, falla }: { readonly cargada: boolean; readonly falla: string | undefined }) => ({
  cargada,
  falla,
})

/** What the business knows of one customer, as lists. */
export class ExpedienteCliente {
  readonly ventas: ListaFiltrada<ResumenVenta>
  readonly abonos: ListaFiltrada<AbonoCobrado>
  readonly seguimientos: ListaFiltrada<Seguimiento>
  readonly citas: ListaFiltrada<Cita>
  readonly hojas: ListaFiltrada<Hoja>
  readonly #idUuid: string
  /** His old notes are read after the others. */
  private conTodasSusNotas = false

  constructor({ idUuid, idCliente }: Cliente) {
    this.#idUuid = idUuid
    const ventas = buscar('ListaVentas')
    const leidas = ventas.traerDeCliente(idCliente)
    this.ventas = new ListaFiltrada({
      fuente: () => ({
        todos: ventas.deCliente(idCliente).filter(venta => !esDeCinta(venta)),
        ...comoEsta(ventas),
      }),
      texto: ({ folio, tipoDocumento, total }) => [folio, tipoDocumento, total],
      fecha: ({ fechaDocumento }) => fechaDocumento,
      ordenes: ultimos(({ fechaDocumento }: ResumenVenta) => fechaDocumento),
    })
    this.abonos = new ListaFiltrada({
      fuente: () => ({
        todos: ventas.deCliente(idCliente).flatMap(venta => ventas.abonosDe(venta)),
        ...comoEsta(ventas),
      }),
      texto: ({ folioVenta, abono }) => [folioVenta, abono.metodoPago, abono.montoAbono],
      fecha: ({ abono }) => abono.fechaAbono,
      ordenes: ultimos(({ abono }: AbonoCobrado) => abono.fechaAbono),
    })
    this.seguimientos = new ListaFiltrada({
      fuente: () => ({
        todos: obtenerSeguimientos().por('cliente', idUuid),
        ...comoEsta(obtenerSeguimientos()),
      }),
      texto: ({ titulo, detalle, proximaAccion }) => [titulo, detalle, proximaAccion],
      ordenes: ultimos(({ idUuid }: Seguimiento) => nacimientoDe(idUuid)),
    })
    this.citas = new ListaFiltrada({
      fuente: () => ({
        // Also those that he made for a colleague: the customer calls him to have it moved.
        todos: obtenerListaCitas().por('cliente', idUuid).filter(puedeCambiarCita),
        ...comoEsta(obtenerListaCitas()),
      }),
      texto: ({ titulo, notas, direccion }) => [titulo, notas, direccion],
      ordenes: ultimos(({ inicio }: Cita) => inicio),
    })
    this.hojas = new ListaFiltrada<Hoja>({
      fuente: () => ({
        todos: obtenerListaHojas()
          .por('cliente', idUuid)
          .filter(({ persona }) => esParaMi(persona) || veEquipo('pag.crm.hojas.equipo')),
        ...comoEsta(obtenerListaHojas()),
      }),
      // He calls it by its number.
      texto: hoja => [hoja.titulo, hoja.descripcion, lugarDeHoja(hoja), folioDeUuid(hoja.idUuid)],
      textoCon: () => [obtenerListaSucursalesCliente().todos],
      fecha: fechaDeHoja,
      sinFechaSiempre: true,
      // By place, there the newest first; two of the same name don't mix.
      ordenes: {
        lugar: {
          etiqueta: 'Por sucursal',
          por: hoja => `${lugarDeHoja(hoja)} ${hoja.lugar} ${nuevasPrimero(hoja)}`,
        },
        ...ultimos(hechaEn),
      },
    })
    makeAutoObservable(this, {
      ventas: false,
      abonos: false,
      seguimientos: false,
      citas: false,
      hojas: false,
    })
    void leidas.then(() =>
      runInAction(() => {
        this.conTodasSusNotas = true
      }),
    )
  }

  /** What he owes on his notes and beside them; nothing until all of those are known. */
  get deudas(): { readonly notas: number; readonly cinta: number } | undefined {
    if (!this.conTodasSusNotas) return undefined
    const notas = this.ventas.todos
      .filter(venta => esVenta(venta) && !estaCancelada(venta))
      .reduce((suma, { saldoPendiente }) => suma + saldoPendiente, 0)
    const total = buscar('ListaClientes').cuentaDe({ idUuid: this.#idUuid })
    return { notas: redondear2(notas), cinta: redondear2(total - notas) }
  }
}

export const lugarDeHoja = ({ lugar }: Hoja): string =>
  obtenerListaSucursalesCliente().porUuid(lugar)?.nombreSucursal || 'Sin sucursal'

const ultimos = <T>(
  por: (registro: T) => unknown,
): Record<string, { etiqueta: string; por: typeof por; descendente: true }> => ({
  ultimos: { etiqueta: 'Primero lo último', por, descendente: true },
})
