/*
 * Holds what is typed on the debt page and turns it into a payment or a new debt for one supplier.
 * Both actions check their own amount and then go through cambiar, which asks for the permit,
 * writes, clears the fields and tells the result. A lock keeps a second call from writing while
 * one is under way, and each payment carries an id that lasts until its text changes or it is
 * saved.
 */
import { makeAutoObservable } from 'mobx'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import { FUENTES, type Fuente } from '#business/drawer/DineroMovido'
import type { Proveedor } from '#business/supplier/Proveedor'
import { textoSaldo } from '#business/supplier/saldoProveedor'
import { nuevoUuid } from '#data/database/ids'
import { pedirPermisoDeuda } from '#features/accounts/pedirPermisoDeuda'
import { buscar } from '#registry'
import { avisoError, avisoExito } from '#ui/dialogs/avisos'
import { confirmar, elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { ajustarDeuda, pagarProveedor } from './deudas'

const VALIDACION = { titulo: 'Validación' }

/** What the shop owes one supplier, paid bit by bit or put right at once. */
export class ControladorDeudaProveedor {
  pago = ''
  /** As typed; untouched it shows what is owed now. */
  nuevaDeuda: string | undefined
  #guardando = false
  /** Of the payment that stands there: saved again after a doubtful failure it is still one. */
  #idPago = nuevoUuid()

  constructor(private elegido = '') {
    // With autoBind the methods can be handed to a button as they are.
    makeAutoObservable(this, {}, { autoBind: true })
  }

  get proveedores(): readonly Proveedor[] {
    return buscar('ListaProveedores').activos
  }

  /** Whoever was asked for, else the first. */
  get proveedor(): Proveedor | undefined {
    return buscar('ListaProveedores').porUuid(this.elegido) ?? this.proveedores[0]
  }

  /**
   * Blank without a supplier and for a debt below zero, which has no meaning as a new debt to
   * type; 1499.5 shows as 1499.50.
   */
  get deuda(): string {
    const { deuda = -1 } = this.proveedor ?? {}
    return this.nuevaDeuda ?? (deuda < 0 ? '' : deuda.toFixed(2))
  }

  /**
   * Both fields belong to the supplier chosen before, so they are cleared, and the payment gets a
   * new id.
   */
  elegir(uuid: string) {
    this.elegido = uuid
    this.escribirPago('')
    this.nuevaDeuda = undefined
  }

  /**
   * Another text is another payment, so it takes a new id; the same text saved again keeps its
   * own.
   */
  escribirPago(texto: string) {
    this.pago = texto
    this.#idPago = nuevoUuid()
  }

  escribirDeuda(texto: string) {
    this.nuevaDeuda = texto
  }

  async registrarPago() {
    const monto = leerDinero(this.pago) ?? 0
    if (monto <= 0) return avisoError('Escribe cuánto pagaste', VALIDACION)
    const { proveedor } = this
    // Taken before the dialogs, so it stays with the amount read above.
    const uuid = this.#idPago
    // Without a supplier deuda equals monto, which skips the question below; cambiar then says
    // that one is missing.
    const { nombre, deuda = monto } = proveedor ?? {}
    const aFavor = `${textoSaldo(deuda)} y pagas ${formatearDinero(monto)}. ${nombre} te quedaría a deber ${formatearDinero(monto - deuda)}.`
    const opciones = { confirmar: 'Registrar pago', cancelar: 'Corregir' }
    // Owing 200 and paying 300 asks first, as he would owe the shop 100.
    if (monto > deuda && !(await confirmar('El pago es mayor que la deuda', aFavor, opciones))) return
    const fuente = await elegirOpcion<Fuente>('¿De dónde salió el dinero?', FUENTES)
    // Closing the choice ends it with nothing written. Money from the drawer must also be enough
    // there.
    if (!fuente || (fuente === 'CAJA' && !(await alcanzaLaCaja(monto, 'El pago')))) return
    // Enter pressed twice has chosen the first: it is said.
    const deDonde = FUENTES.find(({ valor }) => valor === fuente)!.etiqueta.toLowerCase()
    await this.cambiar(
      proveedor,
      ({ deuda }) => deuda - monto,
      `Pago registrado: ${formatearDinero(monto)} de ${deDonde}`,
      (proveedor, _, permiso) => pagarProveedor(proveedor, { monto, fuente, uuid }, permiso),
    )
  }

  async ajustar() {
    // What merely stands there was typed by nobody.
    const deuda = leerDinero(this.nuevaDeuda ?? '') ?? -1
    // Blank or unreadable text has become -1 and stops here, while 0 passes.
    if (deuda < 0) return avisoError('Escribe la nueva deuda: 0 si ya no debes', VALIDACION)
    await this.cambiar(this.proveedor, () => deuda, 'Deuda ajustada correctamente', ajustarDeuda)
  }

  private async cambiar(
    proveedor: Proveedor | undefined,
    calcular: (proveedor: Proveedor) => number,
    hecho: string,
    guardar: (
      proveedor: Proveedor,
      deuda: number,
      permiso: NonNullable<Awaited<ReturnType<typeof pedirPermisoDeuda>>>,
    ) => Promise<Proveedor>,
  ) {
    if (!proveedor) return avisoError('Selecciona un proveedor', { titulo: 'Proveedor' })
    // Enter pressed twice pays once.
    if (this.#guardando) return
    // Set before the first wait, so a second call finds it; finally frees it after a refusal or a
    // failure too.
    this.#guardando = true
    try {
      // Serves to show the permit dialog the debt before and after. A payment then saves its
      // monto, an adjustment this figure.
      const deuda = calcular(proveedor)
      const permiso = await pedirPermisoDeuda(proveedor.nombre, proveedor.deuda, deuda)
      if (!permiso) return
      await guardar(proveedor, deuda, permiso)
      // Reached on success alone: after a refusal or failure the text and the payment's id remain
      // for another try.
      this.elegir(proveedor.idUuid)
    } finally {
      this.#guardando = false
    }
    // Outside the lock, so an open notice doesn't hold up the next change.
    await avisoExito(hecho)
  }
}
