import type { Articulo } from '#business/article/Articulo'
import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import type { AplicacionVehicular, CodigoEquivalente, VehiculoCatalogo } from './registrosRefacciones'
import { etiquetaVehiculo, normalizarCodigo, normalizarTextoRefaccion, textoMedidasCriticas } from './textos'

interface DatosRefacciones {
  fichas?: readonly FichaRefaccion[]
  aplicaciones?: readonly AplicacionVehicular[]
  equivalentes?: readonly CodigoEquivalente[]
  vehiculos?: readonly VehiculoCatalogo[]
}

/** What is known of the parts beyond the catalogue: sheets, codes and the vehicles they fit. Built whole, never changed. */
export class IndiceRefacciones {
  readonly fichas: ReadonlyMap<number, FichaRefaccion>
  readonly vehiculos: ReadonlyMap<string, VehiculoCatalogo>
  private aplicaciones = new Map<number, AplicacionVehicular[]>()
  private codigos = new Map<number, Set<string>>()
  private textos = new Map<number, { articulo: Articulo; texto: string }>()

  constructor({ fichas = [], aplicaciones = [], equivalentes = [], vehiculos = [] }: DatosRefacciones = {}) {
    this.fichas = new Map(fichas.map(ficha => [ficha.idArticulo, ficha]))
    this.vehiculos = new Map(vehiculos.map(vehiculo => [vehiculo.id, vehiculo]))
    for (const aplicacion of aplicaciones) {
      const { idArticulo } = aplicacion
      this.aplicaciones.set(idArticulo, [...this.aplicacionesDe(idArticulo), aplicacion])
    }
    const anotar = (idArticulo: number, codigo: string) => {
      const compacto = normalizarCodigo(codigo)
      if (compacto) this.codigos.set(idArticulo, new Set(this.codigosDe(idArticulo)).add(compacto))
    }
    for (const { idArticulo, codigo } of equivalentes) anotar(idArticulo, codigo)
    for (const { idArticulo, numero_parte, oem_principal } of fichas) {
      anotar(idArticulo, numero_parte)
      anotar(idArticulo, oem_principal)
    }
  }

  get vacio(): boolean {
    return this.fichas.size === 0 && this.codigos.size === 0
  }

  aplicacionesDe(idArticulo: number): readonly AplicacionVehicular[] {
    return this.aplicaciones.get(idArticulo) ?? []
  }

  codigosDe(idArticulo: number): ReadonlySet<string> {
    return this.codigos.get(idArticulo) ?? new Set()
  }

  /** Everything by which people ask for a part, in the form that searches compare. */
  textoDe(articulo: Articulo): string {
    const conocido = this.textos.get(articulo.idArticulo)
    if (conocido?.articulo === articulo) return conocido.texto
    const ficha = this.fichas.get(articulo.idArticulo)
    const vehiculos = this.aplicacionesDe(articulo.idArticulo).flatMap(({ idVehiculo, posicion, notas }) => {
      const vehiculo = this.vehiculos.get(idVehiculo)
      return vehiculo ? [etiquetaVehiculo(vehiculo), posicion, notas] : []
    })
    const partes = [
      articulo.nombre,
      articulo.sku,
      articulo.codigoBarras,
      articulo.descripcion,
      ficha?.numero_parte,
      ficha?.oem_principal,
      ficha?.marca_pieza,
      ficha?.posicion_pieza,
      ficha?.medida_pieza,
      ficha && textoMedidasCriticas(ficha),
      ...vehiculos,
    ]
    const texto = normalizarTextoRefaccion(partes.map(parte => parte ?? '').join(' '))
    this.textos.set(articulo.idArticulo, { articulo, texto })
    return texto
  }
}

export const SIN_REFACCIONES = new IndiceRefacciones()
