import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { proveedoresDisponibles } from '#business/supplier/proveedoresDisponibles'
import { aplicarEdicionRapida, leerCantidadArticulo, repartirExistencia } from '#features/warehouse/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { buscar } from '#registry'
import { avisarHecho } from '#ui/dialogs/avisos'
import { type Falla, Formulario } from '#ui/forms/Formulario'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import { cambiosDeDatos } from '../editor/cambiosArticulo'
import { confirmarSinPrecio } from '../editor/confirmarSinPrecio'
import { type DatosArticulo, datosDeArticulo, textoCosto } from '../editor/DatosArticulo'

const DEL_ARTICULO = ['precio', 'stockMinimo', 'ubicacion', 'controlaSerie'] as const

interface DatosIngresoRapido extends Pick<DatosArticulo, (typeof DEL_ARTICULO)[number]> {
  /** How many have come, or how many there are now. */
  modo: 'ingresar' | 'ajustar'
  cantidad: string
  objetivo: string
  /** UUID. */
  proveedor: string
  /** Of one piece, without VAT. */
  costo: string
}

/** Goods of one product in one hand: how many, what they cost, where they lie. */
export class IngresoRapido {
  readonly f: Formulario<DatosIngresoRapido, Articulo>

  constructor(readonly articulo: Articulo) {
    const { precio, stockMinimo, ubicacion, controlaSerie } = datosDeArticulo(articulo)
    this.f = new Formulario<DatosIngresoRapido, Articulo>(
      {
        precio,
        stockMinimo,
        ubicacion,
        controlaSerie,
        modo: 'ingresar',
        cantidad: '',
        objetivo: formatearCantidad(articulo.stock),
        proveedor: this.proveedorUsual,
        costo: textoCosto(articulo.precioCompra, false, articulo),
      },
      {
        revisar: datos => this.revisar(datos),
        guardar: (datos, idUuid) => this.guardar(datos, idUuid),
        puedeEditar: puedeEditarArticulos,
        alFallar: 'No se pudo registrar el ingreso',
      },
    )
    makeAutoObservable(this, { f: false, articulo: false }, { autoBind: true })
  }

  get conProveedores(): boolean {
    return proveedoresDisponibles()
  }

  /** Whom nobody has to choose: the one it mostly comes from, or the only one there is. */
  private get proveedorUsual(): string {
    const proveedores = buscar('ListaProveedores')
    const [primero, ...otros] = proveedores.activos
    const preferido = proveedores.porNumero(this.articulo.idProveedorPreferido ?? 0)
    return (preferido ?? (otros.length ? undefined : primero))?.idUuid ?? ''
  }

  /** What comes in and what is put right; nothing for what is no quantity. */
  private repartir({ modo, cantidad, objetivo }: DatosIngresoRapido) {
    const { articulo } = this
    const texto = (modo === 'ingresar' ? cantidad : objetivo).trim()
    // Nothing written, nothing counted: only the product's data are meant.
    if (!texto) return { recibidas: 0, correccion: 0 }
    const escrita = leerCantidadArticulo(texto, articulo)
    if (escrita === undefined) return undefined
    return modo === 'ingresar'
      ? { recibidas: escrita, correccion: 0 }
      : repartirExistencia(articulo.stock, escrita)
  }

  /** Whether something is bought with it: then from whom, and for how much. */
  get esCompra(): boolean {
    return (this.repartir(this.f.datos)?.recibidas ?? 0) > 0
  }

  private get tocados() {
    return DEL_ARTICULO.filter(campo => campo in this.f.cambios)
  }

  private revisar(datos: DatosIngresoRapido): Falla<DatosIngresoRapido> | undefined {
    const falta = (campo: keyof DatosIngresoRapido, mensaje: string) => ({
      campo,
      mensaje,
      titulo: 'Validación',
    })
    const campo = datos.modo === 'ingresar' ? 'cantidad' : 'objetivo'
    const partes = this.repartir(datos)
    if (!partes)
      return falta(
        campo,
        this.articulo.permiteDecimales ? 'Escribe una cantidad' : 'Escribe una cantidad entera',
      )
    if (partes.recibidas > 0 && this.conProveedores && !datos.proveedor)
      return falta('proveedor', 'Selecciona un proveedor')
    if (this.tocados.includes('precio') && leerDinero(datos.precio) === undefined)
      return falta('precio', 'Escribe el precio que paga el cliente')
    if (!partes.recibidas && !partes.correccion && !this.tocados.length)
      return falta(campo, 'Indica cantidad a ingresar, ajusta el stock o modifica datos del producto')
  }

  private async guardar(datos: DatosIngresoRapido, idUuid: string): Promise<Articulo | undefined> {
    const { articulo, tocados } = this
    const partes = this.repartir(datos)!
    const cambios = cambiosDeDatos(
      { ...datosDeArticulo(articulo), ...datos },
      tocados,
      articulo,
    ) as Partial<Articulo>
    if (!(await confirmarSinPrecio(articulo.nombre, cambios))) return undefined
    await aplicarEdicionRapida({
      ...partes,
      idUuid,
      articulo,
      idProveedor: this.conProveedores ? datos.proveedor : '',
      costo: leerDinero(datos.costo) ?? 0,
      cambios,
    })
    const guardado = buscar('ListaArticulos').porUuid(articulo.idUuid) ?? articulo
    avisarHecho(
      textoHecho(articulo.stock, guardado.stock, partes.recibidas, tocados.length > 0),
      'Inventario',
    )
    return guardado
  }
}

function textoHecho(antes: number, ahora: number, recibidas: number, conDatos: boolean): string {
  const datos = conDatos ? ' Datos del producto actualizados.' : ''
  if (antes === ahora)
    return `Datos del producto actualizados. Stock sin cambios (${formatearCantidad(ahora)}).`
  const cambio = `${formatearCantidad(antes)} → ${formatearCantidad(ahora)}`
  return recibidas > 0
    ? `Ingreso registrado. Stock: ${cambio} (+${formatearCantidad(recibidas)}).${datos}`
    : `Stock ajustado: ${cambio}.${datos}`
}
