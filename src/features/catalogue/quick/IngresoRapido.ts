import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { proveedoresDisponibles } from '#business/supplier/proveedoresDisponibles'
import { redondear3 } from '#data/database/valores'
import type { ParteOperacion } from '#data/records/Registros'
import { aplicarEdicionRapida, leerCantidadArticulo, repartirExistencia } from '#features/warehouse/puertas'
import { buscar } from '#registry'
import { avisarGuardado } from '#ui/dialogs/avisarGuardado'
import type { Falla, Formulario } from '#ui/forms/Formulario'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import { costoEscrito } from '../editor/cambiosArticulo'
import type { DatosArticulo } from '../editor/DatosArticulo'
import { type EditorArticulo, editarConEntrada } from '../editor/EditorArticulo'
import { revisarArticulo, revisarCosto } from '../editor/revisarArticulo'

interface DatosEntrada {
  /** How many have come, or how many there are now. */
  modo: 'ingresar' | 'ajustar'
  cantidad: string
  objetivo: string
  /** UUID of whom they came from. */
  deQuien: string
  /** Paid with cash out of the drawer. */
  deCaja: boolean
}

/** All that may be corrected of a product while its goods are in hand. */
type DatosIngresoRapido = DatosArticulo & DatosEntrada

/** The fields that the dialog begins with. */
const PRINCIPALES = 'cantidad objetivo deQuien costo precio stockMinimo ubicacion controlaSerie'.split(' ')

/** From whom the last goods came: one delivery is received box by box. */
let entrega = { deQuien: '', cuando: 0 }
const MS_ENTREGA = 30 * 60_000

/** Goods of one product in one hand: how many, what they cost, where they lie, and what was wrong about it. */
export class IngresoRapido {
  readonly editor: EditorArticulo
  readonly f: Formulario<DatosIngresoRapido, Articulo>

  constructor(readonly articulo: Articulo) {
    const datos: DatosEntrada = {
      // Where goods come from nobody, they are counted.
      modo: this.conProveedores && buscar('ListaProveedores').activos.length ? 'ingresar' : 'ajustar',
      cantidad: '',
      objetivo: formatearCantidad(articulo.stock),
      deQuien: this.proveedorUsual,
      deCaja: false,
    }
    const { editor, f } = editarConEntrada(articulo, {
      datos,
      // What it costs is asked only of goods that are bought.
      esPrincipal: campo => PRINCIPALES.includes(campo) && (campo !== 'costo' || this.esCompra),
      revisar: escritos => this.revisar(escritos),
      deArticulo: tocados => this.deArticulo(tocados),
      guardar: (cambios, idUuid, corregido) => this.guardar(cambios, idUuid, corregido),
    })
    this.editor = editor
    this.f = f
    makeAutoObservable(this, { editor: false, f: false, articulo: false }, { autoBind: true })
  }

  get conProveedores(): boolean {
    return proveedoresDisponibles()
  }

  /** Whom nobody has to choose: the one it mostly comes from, the only one there is, or who is delivering just now. */
  private get proveedorUsual(): string {
    const proveedores = buscar('ListaProveedores')
    const [primero, ...otros] = proveedores.activos
    const preferido = proveedores.porNumero(this.articulo.idProveedorPreferido ?? 0)
    const deEntrega =
      Date.now() - entrega.cuando < MS_ENTREGA ? proveedores.porUuid(entrega.deQuien) : undefined
    // One who is hidden could not be chosen either: the goods would be his without anybody seeing it.
    const usual = [preferido, otros.length ? deEntrega : primero].find(uno => uno && !uno.oculto)
    return usual?.idUuid ?? ''
  }

  /** What comes in and what is put right; nothing for what is no quantity. */
  private repartir({ modo, cantidad, objetivo, permiteDecimales, esServicio }: DatosIngresoRapido) {
    const { articulo } = this
    const texto = (modo === 'ingresar' ? cantidad : objetivo).trim()
    // Nothing written, nothing counted, also where less than nothing is there: only the product's data are meant.
    const comoEstaba = modo === 'ajustar' && texto === formatearCantidad(articulo.stock)
    if (!texto || comoEstaba || esServicio) return { recibidas: 0, correccion: 0 }
    const escrita = leerCantidadArticulo(texto, { ...articulo, permiteDecimales })
    if (escrita === undefined) return undefined
    return modo === 'ingresar'
      ? { recibidas: escrita, correccion: 0 }
      : repartirExistencia(articulo.stock, escrita)
  }

  /** Whether something is bought with it: then from whom, and for how much. */
  get esCompra(): boolean {
    return (this.repartir(this.f.datos)?.recibidas ?? 0) > 0
  }

  /** What goods cost that have come, the receipt tells the product. */
  private deArticulo(tocados: readonly (keyof DatosArticulo)[]) {
    const deEntrada: readonly string[] = ['modo', 'cantidad', 'objetivo', 'deQuien', 'deCaja', 'existencia']
    const deCompra: readonly string[] = this.esCompra ? ['costo', 'costoConIva'] : []
    return tocados.filter(campo => !deEntrada.includes(campo) && !deCompra.includes(campo))
  }

  private get tocados() {
    return this.deArticulo(Object.keys(this.f.cambios) as (keyof DatosArticulo)[])
  }

  private revisar(datos: DatosIngresoRapido): Falla<DatosIngresoRapido> | undefined {
    const falta = (campo: keyof DatosIngresoRapido, mensaje: string) => ({
      campo,
      mensaje,
      titulo: 'Validación',
    })
    const campo = datos.modo === 'ingresar' ? 'cantidad' : 'objetivo'
    const partes = this.repartir(datos)
    if (!partes) return falta(campo, textoSinNumero(datos))
    if (datos.modo === 'ingresar' && datos.cantidad.trim() && !partes.recibidas && !datos.esServicio)
      return falta(campo, 'La cantidad a ingresar debe ser mayor a 0, o déjala vacía para solo guardar datos')
    if (partes.recibidas > 0 && this.conProveedores && !buscar('ListaProveedores').sigue(datos.deQuien))
      return falta('deQuien', buscar('ListaProveedores').faltaElegir)
    // Emptied it would be goods that cost nothing, and all that is earned with them too much.
    if (partes.recibidas > 0 && this.articulo.precioCompra && leerDinero(datos.costo) === undefined)
      return falta('costo', 'Escribe cuánto costó cada uno, o 0 si fue gratis')
    if (!partes.recibidas && !partes.correccion && !this.tocados.length)
      return falta(campo, 'Indica cantidad a ingresar, ajusta el stock o modifica datos del producto')
    return (
      revisarArticulo(datos, this.articulo, this.tocados) ??
      ('costo' in this.f.cambios ? revisarCosto(datos) : undefined)
    )
  }

  private async guardar(
    cambios: ParteOperacion | undefined,
    idUuid: string,
    corregido: Articulo,
  ): Promise<Articulo | undefined> {
    const { articulo, f } = this
    const { datos } = f
    const partes = this.repartir(datos)!
    const hecho = await aplicarEdicionRapida({
      ...partes,
      idUuid,
      // The receipt calls it so, and knows whether to open a batch, to ask for numbers, and what VAT its cost bears.
      articulo: corregido,
      idProveedor: this.conProveedores ? datos.deQuien : '',
      costo: costoEscrito(datos, articulo.precioCompra) ?? 0,
      deCaja: datos.deCaja,
      cambios,
    })
    if (!hecho) return undefined
    if (partes.recibidas > 0) entrega = { deQuien: datos.deQuien, cuando: Date.now() }
    const guardado = buscar('ListaArticulos').porUuid(articulo.idUuid) ?? articulo
    const { recibidas, correccion } = partes
    // Some of it may have been sold while this was filled in: that is no part of what was done here.
    const antes = redondear3(guardado.stock - recibidas - correccion)
    const hay = { antes, ahora: guardado.stock, recibidas }
    avisarGuardado(textoHecho(datos.modo, hay, cambios !== undefined), 'Inventario', 'Inventario')
    return guardado
  }
}

function textoSinNumero({ modo, permiteDecimales }: DatosIngresoRapido): string {
  const numero = permiteDecimales ? 'un número' : 'un número entero'
  return modo === 'ingresar'
    ? `La cantidad a ingresar debe ser ${numero}`
    : `El stock objetivo debe ser ${numero} mayor o igual a 0`
}

function textoHecho(
  modo: DatosEntrada['modo'],
  { antes, ahora, recibidas }: Record<'antes' | 'ahora' | 'recibidas', number>,
  conDatos: boolean,
): string {
  const datos = conDatos ? ' Datos del producto actualizados.' : ''
  if (antes === ahora)
    return `Datos del producto actualizados. Stock sin cambios (${formatearCantidad(ahora)}).`
  const cambio = `${formatearCantidad(antes)} → ${formatearCantidad(ahora)}`
  const llegaron = `+${formatearCantidad(recibidas)}`
  if (modo === 'ingresar') return `Ingreso registrado. Stock: ${cambio} (${llegaron}).${datos}`
  return `Stock ajustado: ${cambio}${recibidas > 0 ? ` (${llegaron} ingresadas)` : ''}.${datos}`
}
