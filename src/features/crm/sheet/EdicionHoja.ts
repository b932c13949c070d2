import { reaction } from 'mobx'
import { obtenerUniones } from '#business/article/ListaUniones'
import { acordarPrecios, preciosBajos } from '#business/consent/bajarPrecio'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { redondear2 } from '#data/database/valores'
import { unirPartes } from '#data/records/Registros'
import { preciosDelCliente, preciosSabidos } from '#features/autoparts/preciosDelCliente'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { lineasAcordadas, renglonesDeVenta } from '#features/catalogue/puertas'
import { Formulario } from '#ui/forms/Formulario'
import type { SeGuarda } from '#ui/forms/guardarSolo'
import { CLAVES_FICHAS, type RespuestasFicha } from '../fichasTecnicas'
import {
  estaCerrada,
  type Hoja,
  type MaterialHoja,
  materialesDe,
  obtenerListaHojas,
  obtenerMaterialesHoja,
} from '../ListaHojas'
import { tipoUsual } from '../tiposTrabajo'
import type { ControlHoja } from './ControlHoja'
import { conDirecciones } from './imagenesInforme'
import { juntarTextos } from './juntarTextos'

export const MATERIALES_COBRADOS =
  'Estos materiales ya se cobraron. Lo que falte va en otra hoja, o cancela primero esa venta.'

const fichaDe = (hoja: Hoja) =>
  Object.fromEntries(CLAVES_FICHAS.map(clave => [clave, hoja[clave]])) as RespuestasFicha

/** Its product may have been joined to another one since. */
function aRenglon({ idUuid, articulo, variante, descripcion, cantidad, precio }: MaterialHoja): Renglon {
  const comun = { clave: idUuid, cantidad, precio: String(precio) }
  if (!articulo) return { ...comun, texto: descripcion }
  const uniones = obtenerUniones()
  return {
    ...comun,
    articulo: uniones.quedaDe(articulo),
    nombre: descripcion,
    ...(variante && { variante: uniones.quedaDe(variante) }),
  }
}

/** It costs what it does by the catalogue. */
const sinPrecio = ({ articulo, precio }: Renglon) => Boolean(articulo) && !precio

const comoTexto = (materiales: readonly MaterialHoja[]) =>
  materiales
    .map(
      ({ idUuid, descripcion, cantidad, precio }) =>
        `${idUuid} ${cantidad} ${redondear2(precio)} ${descripcion.trim()}`,
    )
    .sort()
    .join()

type DatosDeHoja = Pick<
  Hoja,
  | 'titulo'
  | 'tipo'
  | 'descripcion'
  | 'persona'
  | 'cliente'
  | 'nombreCliente'
  | 'lugar'
  | 'informe'
  | 'observaciones'
  | 'firmaCliente'
  | 'firmaTecnico'
> &
  RespuestasFicha & { lineas: readonly Renglon[] }

/** A sheet while somebody works on it: its fields and materials are saved together. */
export class EdicionHoja {
  readonly f: Formulario<DatosDeHoja, Hoja>
  readonly renglones = renglonesDeVenta({
    leer: () => this.f.datos.lineas,
    poner: lineas => this.f.cambiar('lineas', lineas),
    precioDe: (...de) => this.#precioDe(...de),
  })
  readonly #hojas = obtenerListaHojas()
  readonly #materiales = obtenerMaterialesHoja()
  readonly #hoja: Hoja | undefined
  /** As the user has it before him: after each saving, what he saved. */
  #vista: Hoja
  #vistos: readonly MaterialHoja[]
  #conocidas: readonly Renglon[]
  readonly #soltar: (() => void) | undefined

  constructor(hoja?: Hoja, nueva: Partial<Hoja> = {}, control?: Pick<ControlHoja, 'ocupadaPor'>) {
    this.#hoja = hoja
    const vista =
      hoja ??
      this.#hojas.nuevo({
        tipo: tipoUsual(),
        persona: obtenerListaUsuarios().yo,
        fechaProgramada: new Date(),
        ...nueva,
      })
    this.#vista = vista
    this.#vistos = hoja ? materialesDe(hoja.idUuid) : []
    this.#conocidas = this.#vistos.map(aRenglon)
    const inicial: DatosDeHoja = {
      titulo: vista.titulo,
      tipo: vista.tipo,
      descripcion: vista.descripcion,
      persona: vista.persona,
      cliente: vista.cliente,
      nombreCliente: vista.nombreCliente,
      lugar: vista.lugar,
      informe: vista.informe,
      observaciones: vista.observaciones,
      firmaCliente: vista.firmaCliente,
      firmaTecnico: vista.firmaTecnico,
      ...fichaDe(vista),
      lineas: this.#conocidas,
    }
    this.f = new Formulario<DatosDeHoja, Hoja>(inicial, {
      campos: {
        titulo: {
          etiqueta: 'Título',
          obligatorio: this.#exigeTitulo ? 'El título es obligatorio' : undefined,
        },
      },
      puedeEditar: () => !control?.ocupadaPor && (!hoja || !estaCerrada(this.#actual ?? hoja)),
      revisar: ({ lineas }) => {
        const mensaje = lineas !== this.#conocidas && this.#faltaEnMateriales()
        return mensaje ? { campo: 'lineas', mensaje, titulo: 'Materiales' } : undefined
      },
      completar: async () => {
        await preciosDelCliente(this.f.datos.cliente)
        return true
      },
      guardar: (datos, identidad) => this.#guardar(datos, hoja?.idUuid ?? identidad),
      // Whoever merely looked for a product loses nothing.
      conMas: () =>
        this.#hayEscrito && (this.renglones.precio.trim() !== '' || !this.renglones.ofrecidos.seguro),
      alReiniciar: () => this.renglones.vaciarEntrada(),
      alFallar: 'No se pudo guardar la hoja. Lo que escribiste sigue aquí.',
    })
    this.#soltar =
      hoja &&
      reaction(
        () => [this.#actual, materialesDe(hoja.idUuid), this.f.cambios, this.f.guardando],
        () => this.#ponerAlDia(inicial),
      )
  }

  readonly alCerrar = () => this.#soltar?.()

  /** A material that stands typed beside its price is one. Answers why something typed is none yet. */
  readonly tomarEscrito = async (): Promise<string | undefined> => {
    const tomado = !this.#hayEscrito || (await this.renglones.agregarConPrecio())
    return tomado ? undefined : this.renglones.falta
  }

  get #hayEscrito(): boolean {
    const cambia = this.f.puedeEditar && this.#actual && !this.#actual.venta
    return Boolean(cambia && this.renglones.buscado)
  }

  /** What can be saved while somebody works on it: a material without its price holds up nothing else. */
  readonly seGuardaSola = (): SeGuarda<DatosDeHoja> => {
    if (!this.f.puedeEditar || (this.#exigeTitulo && !this.f.datos.titulo.trim())) return false
    return this.#faltaEnMateriales() || preciosBajos(this.#sinAcordar(), this.#precioDe).length
      ? ['lineas']
      : true
  }

  /** One that came without it can be worked on all the same: whoever does the work may not give it one. */
  get #exigeTitulo(): boolean {
    return this.#hoja?.titulo !== ''
  }

  /** As others have it by now; nothing of a new one. */
  get #actual(): Hoja | undefined {
    return this.#hoja && this.#hojas.porUuid(this.#hoja.idUuid)
  }

  #faltaEnMateriales() {
    // The sale that they stand in wouldn't know of more, nor of fewer.
    const cobrados = this.#actual?.venta && 'lineas' in this.f.cambios
    return cobrados ? MATERIALES_COBRADOS : this.renglones.falta
  }

  /** What the material costs whom the work is for. */
  get #precioDe() {
    return preciosSabidos(this.f.datos.cliente)
  }

  /** What was agreed before isn't asked again. */
  #sinAcordar(lineas = this.f.datos.lineas) {
    return lineasAcordadas(this.renglones, lineas).filter((_, i) => !this.#conocidas.includes(lineas[i]!))
  }

  async #guardar({ lineas, ...datos }: DatosDeHoja, idUuid: string): Promise<Hoja | undefined> {
    // Another customer may pay other prices.
    const deOtro =
      datos.cliente !== this.#vista.cliente && lineas === this.f.datos.lineas && !this.#actual?.venta
    const conMateriales = lineas !== this.#conocidas || deOtro
    const acordadas = lineasAcordadas(this.renglones, lineas)
    if (conMateriales && !(await acordarPrecios(this.#sinAcordar(lineas), this.#precioDe))) return undefined
    const nuevos = !conMateriales
      ? this.#vistos
      : acordadas.map(({ nombre: descripcion, ...acordada }, i): MaterialHoja => {
          const { clave } = lineas[i]!
          // In which document another program has put it only its row tells.
          return { ...acordada, idUuid: clave, descripcion, hoja: idUuid, documento: '' }
        })
    const escrita = { ...this.#vista, ...datos, idUuid }
    const actual = this.#actual
    const deOtros = actual && { informe: actual.informe, observaciones: actual.observaciones }
    const guardada = await this.#hojas.guardar(
      { ...escrita, ...(deOtros && juntarTextos(this.#vista, deOtros, escrita)) },
      this.#hoja && { ...this.#vista, ...deOtros },
      this.#cambioDeMateriales(nuevos),
    )
    this.#vista = escrita
    this.#vistos = nuevos
    this.#conocidas = lineas
    return guardada
  }

  #cambioDeMateriales(nuevos: readonly MaterialHoja[]) {
    const quedan = new Map(this.#vistos.map(visto => [visto.idUuid, visto]))
    const partes = nuevos.map(material => {
      const visto = quedan.get(material.idUuid)
      quedan.delete(material.idUuid)
      return this.#materiales.cambio(material, visto)
    })
    const sobran = [...quedan.values()]
    return unirPartes([...partes, sobran.length > 0 && this.#materiales.baja(sobran)])
  }

  /** What others write meanwhile shows at once, except where somebody is writing himself. */
  #ponerAlDia(inicial: DatosDeHoja) {
    const { f } = this
    const actual = this.#actual
    if (!actual || f.guardando) return
    const { cambios } = f
    for (const campo of Object.keys(inicial) as (keyof DatosDeHoja)[]) {
      if (campo in cambios) continue
      if (campo === 'lineas') {
        const suyos = materialesDe(actual.idUuid)
        if (comoTexto(suyos) === comoTexto(this.#vistos)) continue
        this.#vistos = suyos
        this.#conocidas = suyos.map(aRenglon)
        f.completar('lineas', this.#conocidas)
      } else if (
        campo === 'informe' &&
        conDirecciones(this.#vista.informe) === conDirecciones(actual.informe)
      ) {
        // Only its pictures have come to the cloud, and whoever writes keeps his place.
      } else if (actual[campo] !== this.#vista[campo]) {
        this.#vista = { ...this.#vista, [campo]: actual[campo] }
        f.completar(campo, actual[campo] as never)
        // A quote that was linked has told whose work it is: what he pays is to be saved, too.
        if (campo === 'cliente' && f.puedeEditar && !actual.venta && f.datos.lineas.some(sinPrecio))
          f.cambiar('lineas', [...f.datos.lineas])
      }
    }
  }
}

/** Another customer has other places; whoever picks the same one again keeps what was chosen. */
export function ponerCliente(f: EdicionHoja['f'], cliente: string): void {
  if (cliente !== f.datos.cliente) f.cambiar('lugar', '')
  f.cambiar('cliente', cliente)
  f.cambiar('nombreCliente', '')
}
