import { makeAutoObservable } from 'mobx'
import type { ParteOperacion } from '#data/records/Registros'
import { estaAutorizado } from '#features/access/autorizar'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { Formulario } from '#ui/campos/Formulario'
import { mostrarBannerAviso } from '#ui/dialogos/avisos'
import { formatearDinero } from '#ui/textos/formato'
import { type Articulo, leerArticuloCache } from '../Articulo'
import { obtenerListaVariantes } from '../ListaVariantes'
import type { PrecargaArticulo } from '../puertas'
import { articuloConCodigo, obtenerServicioArticulos } from '../ServicioArticulos'
import { obtenerServicioTaxonomia } from '../taxonomy/ServicioTaxonomia'
import { obtenerTaxonomia } from '../taxonomy/Taxonomia'
import type { VarianteProducto } from '../VarianteProducto'
import { cambiosDeDatos, deltaExistencia } from './cambiosArticulo'
import { type DatosArticulo, datosDeArticulo, datosNuevos, textoPrecio } from './DatosArticulo'
import { revisarArticulo } from './revisarArticulo'
import { sugerirSku } from './sugerirSku'

const VACIO = leerArticuloCache({})

/** One product while somebody adds or changes it, in a page or in a dialog. */
export class EditorArticulo {
  readonly formulario: Formulario<DatosArticulo, Articulo>
  /** All cards, not only the few fields that the counter needs. */
  completo: boolean
  private readonly variantesVistas: readonly VarianteProducto[]

  constructor(
    readonly articulo?: Articulo,
    precarga?: PrecargaArticulo,
    { completo = false } = {},
  ) {
    this.completo = completo
    const variantes = articulo ? obtenerListaVariantes().deArticulo(articulo.idUuid) : []
    this.variantesVistas = variantes
    this.formulario = new Formulario<DatosArticulo, Articulo>(
      articulo
        ? datosDeArticulo(articulo, variantes)
        : datosNuevos(VACIO, precarga, { porPeso: this.porPeso }),
      {
        revisar: datos => revisarArticulo(datos, articulo),
        guardar: datos => this.escribir(datos),
        alFallar: 'No se pudo guardar el artículo. Tus datos siguen en el formulario.',
        puedeEditar: puedeEditarArticulos,
      },
    )
    makeAutoObservable<this, 'variantesVistas'>(
      this,
      { formulario: false, articulo: false, variantesVistas: false },
      { autoBind: true },
    )
    if (completo) void this.ubicar()
  }

  get titulo() {
    return this.articulo ? 'Editar artículo' : 'Nuevo artículo'
  }

  get porPeso() {
    return moduloEnUso('precios_dia')
  }

  get conVariantes() {
    return moduloEnUso('variantes') && !this.formulario.datos.esServicio
  }

  /** Nothing while there is too little to tell. */
  get skuLibre(): boolean | undefined {
    const { sku } = this.formulario.datos
    return sku.trim().length < 2 ? undefined : !articuloConCodigo(sku, this.articulo)
  }

  verTodo() {
    this.completo = true
    void this.ubicar()
  }

  /** A department that products only name gets its record as soon as one may choose it. */
  private async ubicar() {
    await obtenerServicioTaxonomia().adoptarDepartamentos()
    const { idDepartamento, nombreDepartamento } = this.articulo ?? {}
    if (idDepartamento !== undefined || !nombreDepartamento) return
    const departamento = obtenerTaxonomia().departamentoLlamado(nombreDepartamento)
    if (departamento) this.formulario.completar('departamento', departamento.idUuid)
  }

  sugerirSku() {
    this.formulario.cambiar('sku', sugerirSku(this.formulario.datos.nombre))
  }

  /** An invoice calls services by another unit. */
  cambiarTipo(esServicio: boolean) {
    const { datos, cambiar } = this.formulario
    cambiar('esServicio', esServicio)
    const clave = datos.claveUnidad.trim().toUpperCase()
    if (['', 'H87', 'E48'].includes(clave)) cambiar('claveUnidad', esServicio ? 'E48' : 'H87')
  }

  /** A price that nobody typed shows the same price the other way; a typed one is taken at its word. */
  alternarIva(campo: 'conIva' | 'costoConIva') {
    const { datos, cambiar } = this.formulario
    const ahora = !datos[campo]
    const { precioVenta, precioMayoreo, precioCompra } = this.articulo ?? {}
    const textos =
      campo === 'conIva'
        ? ([
            ['precio', precioVenta],
            ['precioMayoreo', precioMayoreo],
          ] as const)
        : ([['costo', precioCompra]] as const)
    for (const [precio, valor] of textos)
      if (valor && datos[precio] === textoPrecio(valor, !ahora)) cambiar(precio, textoPrecio(valor, ahora))
    cambiar(campo, ahora)
  }

  /** After a new product: the next one, in the same department. */
  otro() {
    const { datos } = this.formulario
    this.formulario.reiniciar(datosNuevos(VACIO, {}, { porPeso: this.porPeso, deAntes: datos }))
  }

  private async escribir(datos: DatosArticulo): Promise<Articulo | undefined> {
    const { articulo, formulario } = this
    const tocados = Object.keys(articulo ? formulario.cambios : datos) as (keyof DatosArticulo)[]
    const cambios = cambiosDeDatos(datos, tocados, articulo)
    if (articulo && !(await this.costoAutorizado(articulo, cambios.precioCompra ?? articulo.precioCompra)))
      return undefined
    if (this.conVariantes) await obtenerListaVariantes().carga
    const servicio = obtenerServicioArticulos()
    const opciones = {
      deltaStock: !articulo || tocados.includes('existencia') ? deltaExistencia(datos, articulo) : 0,
      ademas: (guardado: Articulo) =>
        this.conVariantes ? partesVariantes(datos, guardado, this.variantesVistas) : [],
    }
    const guardado = articulo
      ? await servicio.actualizarArticuloSinConexion(articulo, cambios, opciones)
      : await servicio.crearArticuloLocal({ ...cambios, nombre: datos.nombre.trim() }, opciones)
    mostrarBannerAviso({
      titulo: 'Guardado',
      mensaje: articulo
        ? `Cambios guardados: ${guardado.nombre}`
        : `El producto ${guardado.nombre} ya está en el inventario.`,
      tono: 'exito',
      segundos: 3,
    })
    return guardado
  }

  private async costoAutorizado({ nombre, precioCompra }: Articulo, nuevo: number): Promise<boolean> {
    if (Math.abs(nuevo - precioCompra) < 0.01 - 1e-9) return true
    const lineas = [
      `Cambiar costo de «${nombre}»`,
      `De ${formatearDinero(precioCompra)} a ${formatearDinero(nuevo)}`,
    ]
    return estaAutorizado(lineas, 'cambioCosto')
  }
}

/** Sizes and colours as they are to be, in the operation that saves the product. */
function partesVariantes(
  datos: DatosArticulo,
  articulo: Articulo,
  vistas: readonly VarianteProducto[],
): ParteOperacion[] {
  const lista = obtenerListaVariantes()
  const quitadas = vistas.filter(v => !datos.variantes.some(otra => otra.idUuid === v.idUuid))
  const alDia = (variante: VarianteProducto): VarianteProducto => ({
    ...variante,
    idProducto: articulo.idUuid,
    costo: datos.mismoCosto ? articulo.precioCompra : variante.costo,
    precio: datos.mismoPrecio ? articulo.precioVenta : variante.precio,
  })
  return [
    ...(quitadas.length ? [lista.baja(quitadas)] : []),
    ...datos.variantes.flatMap(variante => lista.cambio(alDia(variante)) ?? []),
  ]
}
