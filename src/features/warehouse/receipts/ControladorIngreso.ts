import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { ivaDeCompra } from '#business/price/precioConIva'
import type { PistaSat } from '#business/supplier/datosSat'
import type { ResultadoRevisionPrecarga, VinculoPrecarga } from '#business/supplier/recepcion'
import { leerFechaFlexible, redondear2, redondear3 } from '#data/database/valores'
import { alGuardarIngreso, descartarPrecarga, recepcionDePedido } from '#features/suppliers/puertas'
import { guardarPreferenciaIva, leerRegistrarConIva } from '#features/suppliers/review/preferenciaIva'
import { tieneAlguno } from '#nav/access/permisos'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { leerDinero } from '#ui/text/formato'
import { leerCantidadArticulo } from '../cantidadArticulo'
import { type Ingreso, sumarLineas } from './Ingreso'
import { obtenerIngresos } from './ServicioIngresos'

export interface LineaCaptura {
  clave: number
  /** UUID of the product. */
  articulo: string
  cantidad: number
  /** As it stands there. */
  costo: string
  conIva: boolean
  /** What it is without VAT, as long as nobody has typed it. */
  neto?: number
  iva: number
  nota: string
  /** What the supplier's invoice calls it for the tax authority. */
  sat?: PistaSat
}

interface DatosIngreso {
  proveedor: string
  aCredito: boolean
  fecha: Date | undefined
  referencia: string
  observaciones: string
  lineas: readonly LineaCaptura[]
  vinculo: VinculoPrecarga | null
}

/** Whether receipts name a supplier here. */
export const proveedoresDisponibles = (): boolean =>
  tieneAlguno(['mod.proveedores', 'pag.proveedores.listar'])

/** How many have come, more than none. */
export const leerPiezas = (
  texto: string,
  articulo: Pick<Articulo, 'permiteDecimales'> = { permiteDecimales: false },
): number | undefined => leerCantidadArticulo(texto, articulo) || undefined

export function leerCosto(texto: string): number | undefined {
  const costo = texto.trim() ? leerDinero(texto) : 0
  return costo !== undefined && costo >= 0 ? costo : undefined
}

export const articuloDe = ({ articulo }: Pick<LineaCaptura, 'articulo'>): Articulo | undefined =>
  buscar('ListaArticulos').porUuid(articulo)

/** Costs of one receipt are all typed alike. */
const conIvaDe = (lineas: readonly LineaCaptura[]) => lineas[0]?.conIva ?? true

/** As it will be saved. */
export const totalesCaptura = ({ lineas, vinculo }: Pick<DatosIngreso, 'lineas' | 'vinculo'>) =>
  sumarLineas(
    lineas.map(linea => ({ ...linea, costo: leerCosto(linea.costo) ?? 0 })),
    conIvaDe(lineas),
    vinculo?.totalDocumento,
  )

function revisar({ proveedor, lineas, aCredito, vinculo }: DatosIngreso): Falla<DatosIngreso> | undefined {
  const falta = (campo: keyof DatosIngreso, mensaje: string) => ({ campo, mensaje, titulo: 'Validación' })
  if (proveedoresDisponibles() && !proveedor) return falta('proveedor', 'Selecciona un proveedor')
  if (!lineas.length) return falta('lineas', 'Agrega al menos una línea')
  if (lineas.some(({ costo }) => leerCosto(costo) === undefined))
    return falta('lineas', 'El costo unitario debe ser un número mayor o igual a 0')
  if (aCredito && totalesCaptura({ lineas, vinculo }).totalCosto === 0)
    return falta('lineas', 'Escribe lo que costó: a crédito, el total se suma a lo que debes')
  // Right after the start nobody knows yet: saving waits for the catalogue.
  const perdida = buscar('ListaArticulos').cargada && lineas.find(linea => !articuloDe(linea))
  if (perdida) return falta('lineas', 'Un artículo de la lista ya no está en el catálogo: quítalo')
}

/**
 * A receipt once didn't say whether its costs have VAT. They had none, or their line told its rate; what was owed beyond them
 * stood with the paper.
 */
function actualizar(escrito: Partial<DatosIngreso>): Partial<DatosIngreso> {
  const { porPagar = 1 } = { ...escrito.vinculo } as { porPagar?: number }
  const lineas = escrito.lineas?.map((linea: Omit<LineaCaptura, 'iva'> & { iva?: number }) => {
    if (linea.conIva !== undefined) return linea as LineaCaptura
    const { iva = porPagar - 1, costo } = linea
    const neto = (leerCosto(costo) ?? 0) / (linea.iva ? 1 + iva : 1)
    return { ...linea, conIva: false, iva, costo: escribirCosto(neto, iva, false) }
  })
  return lineas ? { ...escrito, lineas } : escrito
}

async function guardar(datos: DatosIngreso, idUuid: string): Promise<Ingreso> {
  const { vinculo, proveedor } = datos
  await buscar('ListaArticulos').carga
  const llegadas = datos.lineas.map(linea => ({
    idArticulo: articuloDe(linea)!.idArticulo,
    cantidad: linea.cantidad,
  }))
  const ingreso = await obtenerIngresos().crearIngreso({
    idUuid,
    ademas: await recepcionDePedido(vinculo?.idPedido, llegadas),
    idProveedor: proveedor,
    referencia: datos.referencia.trim(),
    observaciones: datos.observaciones.trim(),
    fecha: leerFechaFlexible(datos.fecha) ?? new Date(),
    folioProveedor: vinculo?.folioProveedor ?? '',
    uuidCfdi: vinculo?.uuidCfdi ?? '',
    idPedido: vinculo?.idPedido,
    totalDocumento: vinculo?.totalDocumento,
    conIva: conIvaDe(datos.lineas),
    aCredito: datos.aCredito && proveedor !== '',
    lineas: datos.lineas.map(linea => ({
      articulo: articuloDe(linea)!,
      cantidad: linea.cantidad,
      costo: leerCosto(linea.costo)!,
      iva: linea.iva,
      nota: linea.nota.trim(),
    })),
  })
  await guardarPapel(ingreso.idUuid, datos)
  return ingreso
}

/** The receipt is saved by then: what fails here is no failure of it. */
async function guardarPapel(idIngreso: string, { proveedor, vinculo }: DatosIngreso): Promise<void> {
  try {
    await alGuardarIngreso({ idIngreso, idProveedor: proveedor, vinculo: vinculo ?? undefined })
  } catch (error) {
    mostrarAviso('Ingreso', 'Se guardó, pero sin el papel que se leyó', { error })
  }
}

async function yaGuardado(idUuid: string, datos: DatosIngreso): Promise<boolean> {
  const esta = await obtenerIngresos().ingresos.tiene(idUuid)
  // The power may have gone out in between.
  if (esta) await guardarPapel(idUuid, datos)
  return esta
}

/** What is known of a line that nobody typed. */
type LineaConocida = Partial<Pick<LineaCaptura, 'costo' | 'neto' | 'iva' | 'nota' | 'sat'>>

/** Writes down what has arrived. */
export class ControladorIngreso {
  private comoSiempre = leerRegistrarConIva()
  readonly f = new Formulario<DatosIngreso, Ingreso>(
    {
      proveedor: '',
      aCredito: false,
      fecha: new Date(),
      referencia: '',
      observaciones: '',
      lineas: [],
      vinculo: null,
    },
    { revisar, guardar, yaGuardado, actualizar, alFallar: 'No se pudo guardar el ingreso' },
  )

  constructor() {
    makeAutoObservable(this, { f: false }, { autoBind: true })
  }

  /** Whether costs are typed with VAT, as the paper has them: all of one receipt alike, and the next one as the last. */
  get conIva(): boolean {
    return this.f.datos.lineas[0]?.conIva ?? this.comoSiempre
  }

  /** A cost that nobody typed shows the same the other way; a typed one is taken at its word. */
  cambiarConIva(conIva: boolean) {
    this.comoSiempre = conIva
    guardarPreferenciaIva(conIva)
    this.f.cambiar(
      'lineas',
      this.f.datos.lineas.map(linea => ({
        ...linea,
        conIva,
        ...(linea.neto !== undefined && { costo: escribirCosto(linea.neto, linea.iva, conIva) }),
      })),
    )
  }

  /** What a product costs by its record, as this receipt shows costs. */
  costoDe(articulo: Articulo): string {
    return escribirCosto(articulo.precioCompra, ivaDeCompra(articulo), this.conIva)
  }

  agregar(articulo: Articulo, cantidad: number, conocida: LineaConocida = {}) {
    const { lineas } = this.f.datos
    const { conIva } = this
    const { iva = ivaDeCompra(articulo), neto = articulo.precioCompra, costo } = conocida
    const nueva: LineaCaptura = {
      clave: Math.max(0, ...lineas.map(linea => linea.clave)) + 1,
      articulo: articulo.idUuid,
      cantidad,
      conIva,
      iva,
      nota: conocida.nota ?? '',
      sat: conocida.sat,
      ...(costo === undefined ? { neto, costo: escribirCosto(neto, iva, conIva) } : { costo }),
    }
    this.f.cambiar('lineas', [...lineas, nueva])
  }

  escribirCosto(clave: number, costo: string) {
    this.cambiarLinea(clave, { costo, neto: undefined })
  }

  cambiarLinea(clave: number, cambios: Partial<LineaCaptura>) {
    this.f.cambiar(
      'lineas',
      this.f.datos.lineas.map(linea => (linea.clave === clave ? { ...linea, ...cambios } : linea)),
    )
  }

  /** With none left the line goes. */
  ponerCantidad({ clave }: LineaCaptura, cantidad: number) {
    if (cantidad > 0) this.cambiarLinea(clave, { cantidad: redondear3(cantidad) })
    else this.quitar(clave)
  }

  async escribirNota({ clave, nota, ...linea }: LineaCaptura) {
    const escrita = await ingresarTexto({
      titulo: articuloDe(linea)?.nombre ?? 'Nota',
      etiqueta: 'Nota línea',
      inicial: nota,
      maximo: 250,
    })
    if (escrita !== undefined) this.cambiarLinea(clave, { nota: escrita.trim() })
  }

  mover(clave: number, lugar: number) {
    const { lineas } = this.f.datos
    const llevada = lineas.find(linea => linea.clave === clave)
    if (llevada)
      this.f.cambiar('lineas', lineas.filter(linea => linea !== llevada).toSpliced(lugar, 0, llevada))
  }

  quitar(clave: number) {
    this.f.cambiar(
      'lineas',
      this.f.datos.lineas.filter(linea => linea.clave !== clave),
    )
  }

  /** The lines stay, but nothing is learnt of the paper they came from, nor is it kept. */
  quitarPapel() {
    const idPedido = this.f.datos.vinculo?.idPedido
    this.f.cambiar('vinculo', idPedido ? { idPedido, alias: [] } : null)
    void descartarPrecarga()
  }

  elegirProveedor(uuid: string) {
    this.f.cambiar('proveedor', uuid)
    if (!uuid) this.f.cambiar('aCredito', false)
  }

  /** What was ordered but isn't on the paper that came with the goods; nothing without an order. */
  sinPapel(leido: ResultadoRevisionPrecarga): readonly LineaCaptura[] | undefined {
    return !leido.vinculo.idPedido && this.f.datos.vinculo?.idPedido ? this.otrasQue(leido) : undefined
  }

  /** What was typed or scanned of goods that the paper, now applied, brought once more. */
  escritasAparte(leido: ResultadoRevisionPrecarga): readonly LineaCaptura[] {
    const otras = this.otrasQue(leido)
    return this.f.datos.lineas.filter(linea => !linea.sat && !otras.includes(linea))
  }

  private otrasQue({ lineas }: ResultadoRevisionPrecarga): readonly LineaCaptura[] {
    const leidas = new Set(lineas.map(({ idArticulo }) => idArticulo))
    return this.f.datos.lineas.filter(linea => !leidas.has(articuloDe(linea)?.idArticulo ?? 0))
  }

  /**
   * What was read from a paper or ordered joins what is there already; the answer is how many lines that were. Of an order the
   * paper tells how much has come and what it cost: then it takes the place of the order's own lines. So does the same paper
   * read again.
   */
  aplicar(leido: ResultadoRevisionPrecarga): number {
    const { uuidCfdi } = leido.vinculo
    const otraVez = uuidCfdi !== undefined && uuidCfdi === this.f.datos.vinculo?.uuidCfdi
    if (otraVez || this.sinPapel(leido)) this.f.cambiar('lineas', this.otrasQue(leido))
    if (leido.idProveedor && proveedoresDisponibles()) this.elegirProveedor(leido.idProveedor)
    this.f.cambiar('aCredito', leido.aCredito && this.f.datos.proveedor !== '')
    if (leido.referencia && !this.f.datos.referencia.trim()) this.f.cambiar('referencia', leido.referencia)
    if (leido.fecha) this.f.cambiar('fecha', leido.fecha)
    const conocidas = leido.lineas.flatMap(linea => {
      const articulo = buscar('ListaArticulos').porNumero(linea.idArticulo)
      return articulo ? [{ ...linea, articulo }] : []
    })
    // What is typed already keeps its meaning.
    const escrita = this.f.datos.lineas.some(({ neto }) => neto === undefined)
    if (leido.conIva !== undefined && !escrita) this.cambiarConIva(leido.conIva)
    for (const {
      articulo,
      cantidad,
      costoUnitario: neto,
      iva,
      nota,
      claveProdServ,
      claveUnidad,
    } of conocidas)
      this.agregar(articulo, cantidad, { neto, iva, nota, sat: { claveProdServ, claveUnidad } })
    const { vinculo: antes } = this.f.datos
    const nuevo = otraVez ? { ...leido.vinculo, idPedido: antes?.idPedido } : unir(antes, leido.vinculo)
    this.f.cambiar('vinculo', nuevo)
    return conocidas.length
  }
}

const sumar = (a?: number, b?: number) => (a === undefined ? b : a + (b ?? 0))

/** Several papers may come with the same goods: all are kept, and all their names learnt. */
const unir = (antes: VinculoPrecarga | null, leido: VinculoPrecarga): VinculoPrecarga => ({
  idPedido: leido.idPedido ?? antes?.idPedido,
  folioProveedor: leido.folioProveedor ?? antes?.folioProveedor,
  uuidCfdi: leido.uuidCfdi ?? antes?.uuidCfdi,
  totalDocumento: sumar(antes?.totalDocumento, leido.totalDocumento),
  alias: [...(antes?.alias ?? []), ...leido.alias],
  idsDocumentos: [...(antes?.idsDocumentos ?? []), ...(leido.idsDocumentos ?? [])],
})

/** Screws cost less than a cent: up to four decimals stay. */
function escribirCosto(neto: number, iva: number, conIva: boolean): string {
  const costo = Math.round(neto * (conIva ? 1 + iva : 1) * 10_000) / 10_000
  return redondear2(costo) === costo ? costo.toFixed(2) : String(costo)
}
