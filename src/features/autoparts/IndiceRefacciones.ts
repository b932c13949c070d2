import type { Articulo } from '#business/article/Articulo'
import { COLUMNAS_FICHA, type DatosFicha, type FichaRefaccion } from '#business/article/FichaRefaccion'
import { compactarCodigo } from '#business/article/textosBusqueda'
import { uuidComun, uuidDerivado } from '#data/database/ids'
import { describir } from '#data/records/columna'
import type { ParteOperacion } from '#data/records/Registros'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { obtener } from '#registry'
import { compararNombres } from '#ui/text/compararNombres'
import {
  type AplicacionVehicular,
  COLUMNAS_APLICACION,
  COLUMNAS_EQUIVALENTE,
  COLUMNAS_VEHICULO,
  type CodigoEquivalente,
  type VehiculoCatalogo,
} from './registrosRefacciones'
import { etiquetaVehiculo, ordenVehiculo, textoEquivalente } from './textos'

declare module '#registry' {
  interface Servicios {
    IndiceRefacciones: IndiceRefacciones
  }
}

type DeProducto = Pick<Articulo, 'idUuid'>

/** Two tills that begin the sheet of a product at once make the same one. */
const idDeFicha = (producto: string) => uuidDerivado('ficha_refaccion', producto)

class ListaFichas extends RegistrosConfiguracion<FichaRefaccion> {
  constructor() {
    super({
      entrada: 'refaccion.ficha',
      tipo: 'ficha_refaccion',
      titulo: 'Ficha técnica',
      nombre: ({ numero_parte }) => numero_parte,
      ...describir(COLUMNAS_FICHA),
      claves: {
        producto: ({ id_producto }) => [id_producto],
        codigo: ({ numero_parte, oem_principal }) => codigosDistintos([numero_parte, oem_principal]),
      },
      sinNumero: true,
    })
  }

  /** What another till has told of the same sheet stays, where this one says nothing. */
  override cambio(ficha: FichaRefaccion, visto?: FichaRefaccion): ParteOperacion | undefined {
    const parte = super.cambio(ficha, visto)
    if (!parte || this.porUuid(ficha.idUuid)) return parte
    const vacia = describir(COLUMNAS_FICHA).escribir(this.nuevo({ idUuid: ficha.idUuid }))
    const dice = ([columna, valor]: [string, unknown]) => valor !== null && valor !== vacia[columna]
    return {
      ...parte,
      filas: parte.filas.map(fila => ({
        ...fila,
        campos: Object.fromEntries(Object.entries(fila.campos).filter(dice)),
      })),
    }
  }
}

const codigosDistintos = (codigos: readonly string[]) => [
  ...new Set(codigos.map(compactarCodigo).filter(Boolean)),
]

/**
 * What is known of the parts beyond the catalogue: their sheets, other makers' codes and the vehicles that they fit. Every
 * till has it; each list is read when somebody first asks, and follows what changes from then on.
 */
export class IndiceRefacciones {
  readonly fichas = new ListaFichas()

  readonly vehiculos = new RegistrosNube<VehiculoCatalogo>({
    tabla: 'vehiculos_catalogo',
    tipo: 'vehiculo_catalogo',
    titulo: 'Vehículo del catálogo',
    nombre: etiquetaVehiculo,
    orden: ordenVehiculo,
    ...describir(COLUMNAS_VEHICULO),
    sinNumero: true,
  })

  readonly aplicaciones = new RegistrosNube<AplicacionVehicular>({
    tabla: 'producto_aplicaciones',
    tipo: 'producto_aplicacion',
    titulo: 'Vehículos de una pieza',
    nombre: () => 'Vehículo compatible',
    ...describir(COLUMNAS_APLICACION),
    claves: {
      producto: ({ idProducto }) => [idProducto],
      vehiculo: ({ idVehiculo }) => [idVehiculo],
    },
    sinNumero: true,
  })

  readonly equivalentes = new RegistrosNube<CodigoEquivalente>({
    tabla: 'producto_codigos_equivalentes',
    tipo: 'producto_equivalente',
    titulo: 'Código equivalente',
    nombre: ({ codigo }) => codigo,
    ...describir(COLUMNAS_EQUIVALENTE),
    claves: {
      producto: ({ idProducto }) => [idProducto],
      codigo: ({ codigo }) => [compactarCodigo(codigo)],
    },
    sinNumero: true,
  })

  private get listas() {
    return [this.fichas, this.vehiculos, this.aplicaciones, this.equivalentes]
  }

  /** All of it has been read, as far as it can be. */
  get cargado(): boolean {
    return this.listas.map(lista => lista.cargada || Boolean(lista.falla)).every(Boolean)
  }

  /** Ends when all of it has been read. */
  async cargar(): Promise<void> {
    await Promise.all(this.listas.map(lista => lista.carga))
  }

  fichaDe({ idUuid }: DeProducto): FichaRefaccion | undefined {
    return this.fichas.por('producto', idUuid)[0]
  }

  aplicacionesDe({ idUuid }: DeProducto): readonly AplicacionVehicular[] {
    return this.aplicaciones.por('producto', idUuid)
  }

  /** To be read: each model beside its like, as the list of vehicles has them, and at the end what is gone from it. */
  aplicacionesEnOrden(producto: DeProducto): readonly AplicacionVehicular[] {
    const lugarDe = ({ idVehiculo, posicion }: AplicacionVehicular) => {
      const vehiculo = this.vehiculos.porUuid(idVehiculo)
      return `${vehiculo ? `1 ${ordenVehiculo(vehiculo)}` : '2'} ${posicion}`
    }
    return this.aplicacionesDe(producto).toSorted((una, otra) => compararNombres(lugarDe(una), lugarDe(otra)))
  }

  equivalentesDe({ idUuid }: DeProducto): readonly CodigoEquivalente[] {
    return this.equivalentes.por('producto', idUuid)
  }

  /** The same for the codes: those of one maker together. */
  equivalentesEnOrden(producto: DeProducto): readonly CodigoEquivalente[] {
    return this.equivalentesDe(producto).toSorted((uno, otro) =>
      compararNombres(textoEquivalente(uno), textoEquivalente(otro)),
    )
  }

  /** Part number, the maker's and the equivalent ones, as they are written on the box. */
  codigosEscritosDe(producto: DeProducto): readonly string[] {
    const { numero_parte = '', oem_principal = '' } = this.fichaDe(producto) ?? {}
    return [numero_parte, oem_principal, ...this.equivalentesDe(producto).map(({ codigo }) => codigo)]
  }

  /** The same as searches compare them. */
  codigosDe(producto: DeProducto): readonly string[] {
    return codigosDistintos(this.codigosEscritosDe(producto))
  }

  /** UUIDs of the products that have this code, whole. */
  conCodigo(codigo: string): readonly string[] {
    const buscado = compactarCodigo(codigo)
    if (!buscado) return []
    return [
      ...new Set([
        ...this.fichas.por('codigo', buscado).map(({ id_producto }) => id_producto),
        ...this.equivalentes.por('codigo', buscado).map(({ idProducto }) => idProducto),
      ]),
    ]
  }

  /** For the operation that saves the product. `vista`: the sheet as the user found it. */
  cambioFicha(
    { idUuid: id_producto }: DeProducto,
    datos: Partial<DatosFicha>,
    vista?: FichaRefaccion,
  ): ParteOperacion | undefined {
    const idUuid = idDeFicha(id_producto)
    const actual = this.fichas.porUuid(idUuid)
    const base = (actual && vista) ?? actual ?? this.fichas.nuevo({ idUuid, id_producto })
    return this.fichas.cambio({ ...base, ...datos }, actual && base)
  }

  alCerrar() {
    for (const lista of this.listas) lista.alCerrar()
  }
}

export const obtenerRefacciones = (): IndiceRefacciones =>
  obtener('IndiceRefacciones', () => new IndiceRefacciones())

/** The same on all tills, so that what two add at once is there once. */
export const idDeAplicacion = ({ idProducto, idVehiculo, posicion }: Omit<AplicacionVehicular, 'idUuid'>) =>
  uuidDerivado('aplicacion', idProducto, idVehiculo, posicion)
export const idDeEquivalente = ({ idProducto, tipo, codigo }: Omit<CodigoEquivalente, 'idUuid'>) =>
  uuidDerivado('equivalente', idProducto, tipo, compactarCodigo(codigo))
/** `preset` is the name that the vehicle has in the lists of the program, "sem-…". */
export const idDeVehiculoSugerido = (preset: string) => uuidComun(`vehiculo:${preset}`)
