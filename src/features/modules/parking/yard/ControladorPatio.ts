/*
 * Runs the yard: registers entries, shows what each vehicle owes, and closes a ticket when its
 * vehicle leaves. Entry and exit share one lock, so a second press does nothing while the first is
 * at work. The chosen and the latest ticket are kept as ids and looked up in the ticket list, so
 * they follow its changes. On exit the price is fixed first, then the money is taken, and the
 * ticket changes together with the sale.
 */
import { makeAutoObservable } from 'mobx'
import { formaDeCobro } from '#business/document/cobros'
import { placaBuscable } from '#business/document/VehiculoVenta'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { idSucursalActual } from '#data/settings/sucursalParaOperar'
import { registrarOperacion } from '#data/sync/operaciones'
import { avisarCobrado, cobrarConcepto } from '#features/pos/puertas'
import { ahora } from '#ui/ahora'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { formatearDinero } from '#ui/text/formato'
import { type Boleto, nombreVehiculo, type TipoVehiculo } from '../Boleto'
import { type CobroEstancia, calcularCobro } from '../calcularCobro'
import { obtenerBoletos } from '../ListaBoletos'
import { obtenerTarifas } from '../Tarifa'

/** The till of a car park: who comes in, and who leaves and pays. */
export class ControladorPatio {
  /** On a narrow screen one of both shows. */
  modo: 'entrada' | 'salida' = 'entrada'
  placa = ''
  tipo: TipoVehiculo = 'auto'
  perdido = false
  private idElegido = ''
  private idUltima = ''
  /**
   * MobX doesn't see # fields, so changing this one redraws nothing.
   */
  #ocupado = false

  readonly boletos = obtenerBoletos()
  readonly lista = new ListaFiltrada<Boleto>({
    // Only vehicles still in the yard can be searched. Loading state and failure are passed
    // through from the ticket list.
    fuente: () => ({ todos: this.boletos.enPatio, cargada: this.boletos.cargada, falla: this.boletos.falla }),
    texto: boleto => [boleto.folio, placaBuscable(nombreVehiculo(boleto))],
  })

  constructor() {
    // Both lists are left as they are, not wrapped. Binding lets the methods be handed over as
    // event handlers.
    makeAutoObservable(this, { boletos: false, lista: false }, { autoBind: true })
  }

  get tarifa() {
    return obtenerTarifas().enVigor
  }

  get libres(): number {
    // More vehicles than spaces still give 0: 42 in a yard of 40 is not -2.
    return Math.max(this.tarifa.capacidadCajones - this.boletos.enPatio.length, 0)
  }

  /** The last one that came in here: its number is read to the driver. */
  get ultima(): Boleto | undefined {
    return this.boletos.porUuid(this.idUltima)
  }

  get elegido(): Boleto | undefined {
    // Looked up among those in the yard, so the choice vanishes by itself once the vehicle has
    // left, here or at another till.
    return this.boletos.enPatio.find(({ idUuid }) => idUuid === this.idElegido)
  }

  cambiarModo(modo: ControladorPatio['modo']) {
    this.modo = modo
  }

  escribirPlaca(placa: string) {
    this.placa = placa
  }

  elegirTipo(tipo: TipoVehiculo) {
    this.tipo = tipo
  }

  /**
   * The lost mark belongs to one vehicle and must not carry over to the next one chosen.
   */
  elegir({ idUuid }: Boleto) {
    this.idElegido = idUuid
    this.perdido = false
    this.modo = 'salida'
  }

  marcarPerdido(perdido: boolean) {
    this.perdido = perdido
  }

  /** What a vehicle would pay if it left now. */
  cobroDe(boleto: Boleto, perdido = false): CobroEstancia {
    // Meant for showing. cobrarSalida works out its own amount at the moment of leaving.
    return calcularCobro(boleto, ahora(), this.tarifa, perdido)
  }

  /**
   * A call that comes while another is running returns at once, without queueing or an error. The
   * finally frees the lock after a failure too, otherwise the yard would stay blocked.
   */
  private async unaVez(accion: () => Promise<unknown>): Promise<void> {
    if (this.#ocupado) return
    this.#ocupado = true
    try {
      await accion()
    } finally {
      this.#ocupado = false
    }
  }

  registrarEntrada(): Promise<void> {
    return this.unaVez(async () => {
      // Plate and kind are taken before the first wait, so typing the next plate meanwhile doesn't
      // change this ticket.
      const { boletos, placa, tipo } = this
      await boletos.carga
      const boleto = await boletos.guardar(
        boletos.nuevo({
          folio: await boletos.siguienteFolio(),
          placa: placa.trim().toUpperCase(),
          tipoVehiculo: tipo,
          entrada: new Date(),
          sucursal: idSucursalActual() ?? '',
        }),
      )
      this.alEntrar(boleto)
      avisarHecho(`Entrada #${boleto.folio} registrada (${nombreVehiculo(boleto)}).`)
    })
  }

  /**
   * A method of its own, so that the changes after the waiting still run as one MobX action. The
   * vehicle kind stays as it was for the next entry.
   */
  private alEntrar({ idUuid }: Boleto) {
    this.placa = ''
    this.idUltima = idUuid
    this.idElegido = idUuid
    this.perdido = false
  }

  /** The ticket is paid together with its sale, or neither is. */
  cobrarSalida(): Promise<void> {
    return this.unaVez(async () => {
      // Fixed for the whole exit: however long the payment window is open, the amount, the exit
      // time and the lost mark stay those that were quoted.
      const { boletos, elegido, perdido } = this
      if (!elegido) return void mostrarAviso('Salida', 'Elige el vehículo que sale')
      const salida = new Date()
      const { importe, duracion, detalle } = calcularCobro(elegido, salida, this.tarifa, perdido)
      // Runs only once the kind of payment is known. It returns the ticket's change instead of
      // saving it, so the change can go out with the sale. Throwing here stops both.
      const pagar = (tipoCobro: string) => {
        // Another till may have charged it while the money was counted here.
        if (boletos.porUuid(elegido.idUuid)?.estado !== 'en_patio')
          throw new ErrorExplicado(`El boleto #${elegido.folio} ya se cobró en otra caja.`)
        return boletos.cambio(
          {
            ...elegido,
            salida,
            importeCobrado: importe,
            formaPago: formaDeCobro(tipoCobro),
            boletoPerdido: perdido,
            estado: 'pagado',
          },
          elegido,
        )
      }
      const { folio, placa, tipoVehiculo } = elegido
      let pago: Awaited<ReturnType<typeof cobrarConcepto>>
      // Within the tolerance, say 5 minutes of 10, there is nothing to sell. The ticket is then
      // closed by an operation of its own, after the same check.
      if (importe > 0) {
        pago = await cobrarConcepto({
          encargo: { tipo: 'boleto', id: elegido.idUuid, titulo: `Boleto #${folio}` },
          concepto: [`Boleto #${folio}`, placa, duracion, perdido && 'Boleto perdido']
            .filter(Boolean)
            .join(' · '),
          notas: `Estacionamiento ${tipoVehiculo.toUpperCase()} · ${detalle}`,
          importe,
          ademas: pagar,
        })
        // Somebody went back in the payment window. The ticket, the choice and the lost mark stay,
        // so the exit can be tried again.
        if (!pago) return
      } else
        await registrarOperacion({
          tipo: 'boleto.guardar',
          titulo: 'Boleto de estacionamiento',
          descripcion: `Boleto #${folio}`,
          ...pagar('EFECTIVO'),
        })
      // The chosen id needs no clearing: the ticket is no longer in the yard, so elegido finds
      // nothing.
      this.marcarPerdido(false)
      this.lista.buscar('')
      avisarCobrado(`Salida #${folio} cobrada: ${formatearDinero(importe)}`, pago)
    })
  }
}
