/*
 * Holds a campaign while it is made or changed, and saves it. The form owns the data, including
 * the product rows; the row collection reads and writes them through the form, so there is one
 * copy. Stored rules become rows with typed text on the way in, and rows become rules with numbers
 * for pricing and saving. On saving, the data is checked first, then the permission and the
 * agreement to the offers are asked for, and only then does the list store the campaign.
 */
import { makeAutoObservable } from 'mobx'
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import type { ModoRegla, Promocion } from '#business/price/Promocion'
import { nuevoUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { Renglones } from '#features/catalogue/puertas'
import { buscar } from '#registry'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import { acordarOfertas, preciosOferta } from './ofertas'
import { tresDias } from './vigencia'

/** A product of the campaign: it costs so much less, or so much. */
export interface RenglonCampana extends Renglon {
  readonly modo: ModoRegla
  /** As it is typed: a percentage, or what the customer pays. */
  readonly valor: string
}

/**
 * A date can be undefined because its field can be emptied; revisar stops such a campaign from
 * being saved.
 */
interface DatosCampana {
  nombre: string
  desde: Date | undefined
  hasta: Date | undefined
  lineas: readonly RenglonCampana[]
}

/** What most begin with. */
const DESCUENTO = '20'

/**
 * The rule's id becomes the row's key, and a rule without one gets a new key. A fixed price of 25
 * is shown as "25.00". The name stays undefined if the product is no longer found.
 */
const renglonDe = ({ id, idProducto, modo, valor }: Promocion['reglas'][number]): RenglonCampana => ({
  clave: id || nuevoUuid(),
  articulo: idProducto,
  nombre: buscar('ListaArticulos').porUuid(idProducto)?.nombre,
  cantidad: 1,
  modo,
  valor: modo === 'precioFijo' ? valor.toFixed(2) : formatearCantidad(valor),
})

/**
 * The way back from renglonDe: the key becomes the id again, so an edited rule keeps its identity.
 * Text that can't be read counts as 0, which lets half-typed rows be priced without failing.
 */
const reglaDe = ({ clave, articulo = '', modo, valor }: RenglonCampana): Promocion['reglas'][number] => ({
  id: clave,
  idProducto: articulo,
  modo,
  valor: leerDinero(valor) ?? 0,
})

/**
 * Returns what is wrong with a row, or undefined. Zero, a negative amount and unreadable text all
 * end at the last line; 100 percent is allowed and 100.5 is not, while a fixed price has no upper
 * limit here.
 */
function defectoDe({ modo, valor }: RenglonCampana): string | undefined {
  const leido = leerDinero(valor) ?? 0
  if (modo === 'porcentaje' && leido > 100) return 'el porcentaje no puede pasar de 100'
  if (leido > 0) return undefined
  return modo === 'porcentaje' ? 'escribe cuánto se descuenta, de 1 a 100' : 'escribe cuánto paga el cliente'
}

/** A campaign while somebody makes or changes it. */
export class EditorCampana {
  readonly f: Formulario<DatosCampana, Promocion>
  /**
   * These arrows read this.f only when called, which matters because the field is initialised
   * before the constructor assigns the form.
   */
  readonly renglones = new Renglones<RenglonCampana>({
    leer: () => this.f.datos.lineas,
    poner: lineas => this.f.cambiar('lineas', lineas),
    nuevo: () => ({ modo: 'porcentaje', valor: DESCUENTO }),
    defecto: defectoDe,
    sinCantidad: true,
    conServicios: true,
  })

  /**
   * A blank campaign that preciosOferta takes along with a rule; made once instead of for every
   * price.
   */
  readonly #vacia = obtenerCampanas().nuevo()

  constructor(
    private readonly campana?: Promocion,
    nombre = '',
  ) {
    const plazo = tresDias()
    // An existing campaign's own values come first, and the name argument and the default dates
    // only fill what it lacks.
    this.f = new Formulario<DatosCampana, Promocion>(
      {
        nombre: campana?.titulo ?? nombre,
        desde: campana?.desde ?? plazo.desde,
        hasta: campana?.hasta ?? plazo.hasta,
        lineas: campana?.reglas.map(renglonDe) ?? [],
      },
      {
        revisar: datos => this.revisar(datos),
        guardar: (datos, uuid) => this.guardar(datos, uuid),
        alFallar: 'No se pudo guardar la campaña. Lo que escribiste sigue aquí.',
      },
    )
    // The private member has to be named in the type argument, since TypeScript hides it from the
    // keys that may be overridden. autoBind lets methods be passed on without losing this.
    makeAutoObservable<this, 'campana'>(
      this,
      { f: false, renglones: false, campana: false },
      { autoBind: true },
    )
  }

  /** What its product costs the customer today, and during the campaign. */
  precios(renglon: RenglonCampana): ReturnType<typeof preciosOferta> | undefined {
    // A row whose product isn't found has no prices, so callers must expect undefined.
    const articulo = this.renglones.articuloDe(renglon)
    return articulo && preciosOferta(articulo, reglaDe(renglon), this.#vacia)
  }

  /** The same offer, told the other way: "20" off mustn't stay there as a price of 20 pesos. */
  cambiarModo(renglon: RenglonCampana, modo: ModoRegla) {
    // Choosing the current mode again must not replace what has been typed.
    if (modo === renglon.modo) return
    // With a list price of 30 and 24 to pay, the fixed price becomes "24.00" and the percentage
    // 20. Without a product both are 0: the percentage falls back to the usual discount, and the
    // price "0.00" is one that defectoDe refuses. A price at or above the list also falls back, as
    // there is no reduction to tell.
    const { lista = 0, pagado = 0 } = this.precios(renglon) ?? {}
    const rebaja = lista > 0 ? redondear2((1 - pagado / lista) * 100) : 0
    const valor =
      modo === 'precioFijo' ? pagado.toFixed(2) : rebaja > 0 ? formatearCantidad(rebaja) : DESCUENTO
    this.renglones.cambiar(renglon, { modo, valor })
  }

  /**
   * Only the first fault is reported, with the field it belongs to. The dates are compared after
   * both are known to exist, and the rows' own faults come last.
   */
  private revisar({ nombre, desde, hasta, lineas }: DatosCampana): Falla<DatosCampana> | undefined {
    if (!nombre.trim()) return { campo: 'nombre', mensaje: 'El nombre de la campaña es obligatorio' }
    if (!lineas.length) return { campo: 'lineas', mensaje: 'Selecciona al menos un producto' }
    if (!desde || !hasta)
      return { campo: desde ? 'hasta' : 'desde', mensaje: 'Indica vigencia desde y hasta' }
    if (hasta <= desde) return { campo: 'hasta', mensaje: 'La fecha hasta debe ser posterior a desde' }
    const mensaje = this.renglones.falta
    return mensaje === undefined ? undefined : { campo: 'lineas', mensaje, titulo: 'Validación' }
  }

  private async guardar(datos: DatosCampana, uuid: string): Promise<Promocion | undefined> {
    const titulo = datos.nombre.trim()
    // Undefined tells the form that nothing was saved, here and when the offers aren't agreed to.
    if (!(await pedirPermiso('acc.promociones.mutar', { titulo: 'Guardar campaña', lineas: [titulo] })))
      return undefined
    const reglas = datos.lineas.map(reglaDe)
    if (!(await acordarOfertas(titulo, reglas))) return undefined
    const lista = obtenerCampanas()
    // Starts from the existing campaign, or from a new one under the form's uuid, so fields that
    // aren't edited here keep their values. The product ids and the rules come from the same rows
    // and must stay in step. Since apagada is set to false, saving a campaign that was switched
    // off switches it on.
    return lista.guardar(
      {
        ...(this.campana ?? lista.nuevo({ idUuid: uuid })),
        titulo,
        tipo: 'porcentaje',
        valor: 1,
        alcance: 'productos',
        idDepartamento: '',
        idsProductos: datos.lineas.map(({ articulo = '' }) => articulo),
        reglas,
        desde: datos.desde,
        hasta: datos.hasta,
        apagada: false,
      },
      this.campana,
    )
  }
}
