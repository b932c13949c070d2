/*
 * Runs the form in which a customer is added or changed. Opening reads the workshop profile first
 * and builds the form from both; saving identifies a new customer, settles the credit limit, asks
 * for consent to a lower price and then hands the service what changed. Consent to a limit is
 * obtained apart, through the key beside the field, and remembered until a save compares it with
 * what is typed. The fiscal methods write into the same form, with the RFC deciding over regime
 * and use.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { puedeSinAutorizacion } from '#business/consent/facultades'
import { type Cliente, leerCliente } from '#business/customer/Cliente'
import { esPublicoEnGeneral, PUBLICO_EN_GENERAL } from '#business/customer/datosFiscales'
import { cargarPerfilTaller } from '#business/customer/ListaPerfilesTaller'
import { type DatosPerfilTaller, SIN_PERFIL } from '#business/customer/PerfilTallerCliente'
import { PUBLICO_GENERAL } from '#business/customer/publicoGeneral'
import { mensajeDeError } from '#data/cloud/errores'
import { mismoMonto } from '#data/database/valores'
import { buscar, buscarOpcional } from '#registry'
import { avisarHecho, mostrarAviso, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { Formulario } from '#ui/forms/Formulario'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import { escribirRfc } from '../escribirRfc'
import { identificarCliente } from '../identificarCliente'
import {
  autorizarCredito,
  autorizarNivel,
  type CambiosCliente,
  type CreditoAutorizado,
  obtenerServicioClientes,
  pagaraMenos,
} from '../ServicioClientes'
import {
  CREDITO_ILEGIBLE,
  clienteDeEditor,
  creditoIlegible,
  type DatosEditorCliente,
  datosDeCliente,
  revisarEditorCliente,
} from './datosEditor'
import { pedirConstancia } from './pedirConstancia'

/**
 * Touching one of these fields is what makes a save write the profile. The fixed discount isn't
 * among them, yet it is written along with the rest whenever they are.
 */
const DEL_PERFIL = [
  'esTaller',
  'nivelPrecio',
  'diasCredito',
  'mecanicosAutorizados',
  'vehiculos',
] as const satisfies (keyof DatosPerfilTaller)[]

/** Adds a customer, or changes the one given. */
export class ControladorEditorCliente {
  /** There once everything that it may write over has been read. */
  formulario: Formulario<DatosEditorCliente, Cliente> | undefined
  /**
   * False only after the profile of an existing customer couldn't be read; a new one has none to
   * read.
   */
  private perfilLeido = true
  /**
   * The profile as it was when the form opened, against which a save tells whether the new one
   * pays less.
   */
  private perfilVisto = SIN_PERFIL
  /**
   * Holds for the exact limit that was agreed to; typing another amount afterwards makes it count
   * for nothing.
   */
  private creditoAutorizado: CreditoAutorizado | undefined
  /** The limit that stayed, because nobody agreed to the one that was typed. */
  private creditoNegado: number | undefined

  /**
   * The methods are bound because the page passes them on as plain handlers. Opening isn't
   * awaited, so `formulario` stays undefined until the profile has been read or has failed.
   */
  constructor(public cliente?: Cliente) {
    makeAutoObservable(this, { formulario: observableRef, cliente: observableRef }, { autoBind: true })
    void this.abrir()
  }

  /** Without its modules, or where it couldn't be read, the profile is neither shown nor written. */
  get conPerfil(): boolean {
    const modulos = buscarOpcional('ServicioModulos')
    const enUso = modulos?.activo('niveles_precio_cliente') || modulos?.activo('compatibilidad')
    return Boolean(enUso) && this.perfilLeido
  }

  /** Of the customer, as it is now. */
  get creditoActual(): number {
    return this.cliente?.creditoCliente ?? 0
  }

  private async abrir() {
    const { cliente } = this
    if (cliente) void buscarOpcional('ListaVentas')?.traerPorCobrar()
    // Undefined for a new customer and also after a failed read; `perfilLeido` below tells the two
    // apart.
    const leido =
      cliente &&
      (await cargarPerfilTaller(cliente.idCliente).catch(error => {
        const porque = mensajeDeError(error, 'ábrelo otra vez')
        mostrarAviso('Cliente', `No se leyeron su nivel de precio ni sus vehículos: ${porque}`, { error })
        return undefined
      }))
    // In one action, so that no observer sees the form before the profile that it was built from.
    runInAction(() => {
      this.perfilLeido = !cliente || leido !== undefined
      this.perfilVisto = perfilDe(leido ?? SIN_PERFIL)
      this.formulario = new Formulario(datosDeCliente(cliente ?? leerCliente({}), this.perfilVisto), {
        revisar: revisarEditorCliente,
        guardar: this.guardar,
        yaGuardado: cliente ? undefined : uuid => buscar('ListaClientes').tiene(uuid),
      })
    })
  }

  /**
   * An existing customer needs no identifying. For a new one, anything but 'nuevo' ends the save:
   * a match marks the alias, an empty answer ends it without a word. Undefined means that nothing
   * was saved.
   */
  private async guardar(datos: DatosEditorCliente, idUuid: string): Promise<Cliente | undefined> {
    const quien = this.cliente ? 'nuevo' : await identificarCliente(clienteDeEditor(datos), idUuid)
    if (quien !== 'nuevo') {
      if (quien)
        this.formulario?.marcar({
          campo: 'alias',
          mensaje: 'Ya está en tus clientes: búscalo en la lista',
        })
      return undefined
    }
    const credito = this.creditoParaGuardar(leerDinero(datos.credito) ?? 0)
    // The limit is set last, over whatever the comparison yielded, so an amount without consent
    // can't slip in through `escritos`.
    const cambios = { ...this.escritos(datos), creditoCliente: credito }
    const tocados = this.formulario?.cambios ?? {}
    const { perfilVisto, creditoAutorizado } = this
    // Without a touched field the profile is left out altogether, and so it is where it couldn't
    // be read: otherwise the empty one would overwrite the real one.
    const perfil = this.conPerfil && DEL_PERFIL.some(campo => campo in tocados) ? perfilDe(datos) : undefined
    const menos = perfil && pagaraMenos(perfilVisto, perfil)
    const permisoNivel = menos ? await autorizarNivel(datos.alias || datos.nombre, perfil) : undefined
    // Unlike a refused limit, a refused price stops the whole save, before the service is called.
    if (menos && !permisoNivel) {
      this.formulario?.marcar({ campo: 'nivelPrecio', mensaje: 'Este precio necesita autorización' })
      return undefined
    }
    const opciones = { creditoAutorizado, perfil, perfilVisto, permisoNivel }
    const servicio = obtenerServicioClientes()
    return this.cliente
      ? servicio.guardarCliente(this.cliente, cambios, opciones)
      : servicio.crearClienteLocal(cambios, { ...opciones, idUuid })
  }

  /** What a form shows in capitals isn't changed by looking at it. */
  private escritos(datos: DatosEditorCliente): CambiosCliente {
    const nuevos = clienteDeEditor(datos)
    if (!this.cliente) return nuevos
    // The stored customer goes through the same conversions as the typed data. If they turn Ana
    // into ANA, both sides hold ANA and the name isn't written; only what somebody really changed
    // differs.
    const antes = clienteDeEditor(datosDeCliente(this.cliente, datos))
    const distintos = Object.entries(nuevos).filter(
      ([c, valor]) => valor !== antes[c as keyof CambiosCliente],
    )
    return Object.fromEntries(distintos)
  }

  /** Without the owner's consent the limit stays as it was; everything else is saved. */
  private creditoParaGuardar(tecleado: number): number {
    const actual = this.creditoActual
    const autorizado = this.creditoAutorizado && mismoMonto(this.creditoAutorizado.limite, tecleado)
    // With a limit of 500 and 800 typed, 800 passes if it was agreed to or if this user needs no
    // consent. With consent for 1000 instead, 500 is saved, the field goes back to 500 and the
    // refusal is kept for the notice.
    if (mismoMonto(tecleado, actual) || puedeSinAutorizacion() || autorizado) return tecleado
    this.creditoNegado = actual
    this.formulario?.cambiar('credito', String(actual))
    return actual
  }

  /** Nobody should leave believing that he raised a limit. */
  avisarGuardado() {
    const hecho = `Cliente ${this.cliente ? 'actualizado' : 'guardado'} con éxito`
    // Compared with undefined because 0 is a refusal too: that of a new customer whose limit
    // nobody agreed to.
    if (this.creditoNegado === undefined) return avisarHecho(hecho)
    mostrarBannerAviso({
      titulo: `El crédito sigue en ${formatearDinero(this.creditoNegado)}`,
      mensaje:
        'Cambiarlo requiere autorización: usa el icono de llave junto al campo. Lo demás sí se guardó.',
      tono: 'aviso',
      segundos: 10,
      insiste: true,
    })
    this.creditoNegado = undefined
  }

  /** The key beside the limit: a customer who is there already has the new one at once. */
  async solicitarCambioCredito(): Promise<void> {
    const { formulario, cliente, creditoActual: antes } = this
    if (!formulario) return
    const { alias, nombre, credito } = formulario.datos
    // Has to come before the amount is read, since an unreadable text would otherwise be put up
    // for consent as 0.
    if (creditoIlegible(formulario.datos))
      return formulario.marcar({ campo: 'credito', mensaje: CREDITO_ILEGIBLE })
    const ahora = leerDinero(credito) ?? 0
    if (cliente && mismoMonto(antes, ahora))
      return mostrarAviso('Crédito', 'No hay cambio respecto al crédito actual')
    const idCliente = cliente?.idCliente ?? 0
    const creditoAutorizado = await autorizarCredito({ idCliente, nombre: alias || nombre, antes, ahora })
    if (!creditoAutorizado) return
    runInAction(() => {
      this.creditoAutorizado = creditoAutorizado
      this.creditoNegado = undefined
    })
    // There is nobody to save yet, so the consent waits in `creditoAutorizado` for the save that
    // creates him.
    if (!cliente)
      return mostrarAviso(
        'Crédito autorizado',
        `Al guardar el cliente se aplicará el crédito ${formatearDinero(ahora)}`,
      )
    // Starts from the record that the list holds now, which may be newer than the one opened here,
    // and changes nothing but the limit.
    const guardado = await obtenerServicioClientes().guardarCliente(
      buscar('ListaClientes').porUuid(cliente.idUuid) ?? cliente,
      { creditoCliente: ahora },
      { creditoAutorizado },
    )
    runInAction(() => {
      // Only the limit is taken over. The other fields keep their opening values, so the next save
      // still finds what was typed meanwhile.
      this.cliente = { ...cliente, creditoCliente: guardado.creditoCliente }
      // It is saved: whoever leaves now loses nothing.
      formulario.cambiar('credito', String(antes))
      formulario.completar('credito', String(guardado.creditoCliente))
    })
    avisarHecho(`Crédito actualizado a ${formatearDinero(ahora)}`)
  }

  /** Whoever invoices without a name has a regime and a use of his own, and somebody with an RFC has neither of them. */
  cambiarRfc(rfc: string) {
    const { formulario } = this
    if (!formulario) return
    // Read before the new RFC is written, as it would be lost afterwards. Going from the public's
    // RFC to another empties regime and use, the other way fills them in, and between two ordinary
    // ones both stay.
    const era = esPublicoEnGeneral(formulario.datos)
    const es = esPublicoEnGeneral({ rfc })
    escribirRfc(formulario, rfc)
    if (!era && !es) return
    formulario.cambiar('regimenFiscal', es ? PUBLICO_EN_GENERAL.regimen : '')
    formulario.cambiar('usoCfdi', es ? PUBLICO_EN_GENERAL.usoCfdi : '')
  }

  precargarPublicoEnGeneral() {
    const { formulario } = this
    if (!formulario) return
    formulario.cambiar('nombreFacturacion', PUBLICO_EN_GENERAL.nombre)
    // An alias that somebody has typed is kept.
    if (!formulario.datos.alias.trim()) formulario.cambiar('alias', PUBLICO_GENERAL)
    this.cambiarRfc(PUBLICO_EN_GENERAL.rfc)
    mostrarAviso(
      'Público en general',
      'Régimen 616 y uso S01 quedan fijos; al facturar se usa el C.P. del lugar de expedición de la empresa.',
    )
  }

  /** Fills the fiscal data in from the customer's own tax certificate. */
  async cargarConstancia(): Promise<void> {
    const datos = await pedirConstancia()
    const { formulario } = this
    if (!datos || !formulario) return
    // The RFC goes first: if it replaces the public's, `cambiarRfc` empties regime and use, and
    // would wipe out what the certificate fills in below.
    this.cambiarRfc(datos.rfc)
    formulario.cambiar('nombreFacturacion', datos.nombre)
    // What the certificate lacks leaves the field as it was.
    for (const campo of ['codigoPostalFiscal', 'regimenFiscal', 'email'] as const)
      if (datos[campo]) formulario.cambiar(campo, datos[campo])
    if (!formulario.datos.usoCfdi) formulario.cambiar('usoCfdi', datos.usoCfdiSugerido)
    avisarHecho(`Datos cargados: ${datos.rfc}`, 'Constancia fiscal')
  }

  /** A workshop left at the public's price would pay that without anybody noticing, and who is none after all, a workshop's. */
  marcarTaller(si: boolean) {
    const { formulario } = this
    formulario?.cambiar('esTaller', si)
    // Only the default of the opposite side is swapped: ticking moves 'publico' to 'taller',
    // unticking does the reverse, and any other level stays.
    if (formulario?.datos.nivelPrecio === (si ? 'publico' : 'taller'))
      formulario.cambiar('nivelPrecio', si ? 'taller' : 'publico')
  }

  /** Answers false where there is nothing to call it by. */
  agregarVehiculo({ marca, modelo, anio, placas }: VehiculoTecleado): boolean {
    const placa = placas.trim().toUpperCase()
    // Nissan and Versa become NISSAN VERSA; with neither, the plate serves as the name.
    const aliasUnidad = [marca.trim(), modelo.trim()].filter(Boolean).join(' ').toUpperCase() || placa
    const { formulario } = this
    if (!formulario || !aliasUnidad) return false
    const vehiculo = {
      id: `veh-${crypto.randomUUID()}`,
      idVehiculoCatalogo: '',
      aliasUnidad,
      placa,
      anio: /^\d+$/.test(anio.trim()) ? Number(anio) : undefined,
      vin: '',
      motor: '',
      notas: '',
    }
    // A new array instead of a push, so the form receives a changed value and the previous one
    // stays intact.
    formulario.cambiar('vehiculos', [...formulario.datos.vehiculos, vehiculo])
    return true
  }

  quitarVehiculo(id: string) {
    const { formulario } = this
    formulario?.cambiar(
      'vehiculos',
      formulario.datos.vehiculos.filter(vehiculo => vehiculo.id !== id),
    )
  }
}

/**
 * Raw text as typed; `agregarVehiculo` trims it and keeps the year only if it is all digits.
 */
export interface VehiculoTecleado {
  marca: string
  modelo: string
  anio: string
  placas: string
}

/**
 * Picks the profile's fields out of a wider object such as the form's data, so that nothing else
 * reaches the service with them. The lists are shared, not copied.
 */
const perfilDe = (datos: DatosPerfilTaller): DatosPerfilTaller => ({
  nivelPrecio: datos.nivelPrecio,
  descuentoFijoPct: datos.descuentoFijoPct,
  esTaller: datos.esTaller,
  diasCredito: datos.diasCredito,
  mecanicosAutorizados: datos.mecanicosAutorizados,
  vehiculos: datos.vehiculos,
})
