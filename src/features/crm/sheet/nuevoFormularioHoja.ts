/*
 * Builds the form in which a new or existing sheet is edited together with its materials. The
 * edits live in `f`, while `vista`, `vistos` and `conocidas` hold the state that they started
 * from. Saving sets one against the other to find which materials were added, changed or dropped,
 * and merges texts that somebody else has written meanwhile. For an existing sheet a reaction also
 * brings outside changes into the untouched fields and moves that starting state along, until
 * `alCerrar` stops it.
 */
import { reaction } from 'mobx'
import { acordarPrecios, preciosBajos } from '#business/consent/bajarPrecio'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { redondear2 } from '#data/database/valores'
import { unirPartes } from '#data/records/Registros'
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

const aRenglon = ({ idUuid, articulo, descripcion, cantidad, precio }: MaterialHoja): Renglon => ({
  clave: idUuid,
  cantidad,
  precio: String(precio),
  ...(articulo ? { articulo, nombre: descripcion } : { texto: descripcion }),
})

/**
 * Sorted, with rounded prices and trimmed descriptions, so that the same materials in another
 * order give the same text. The article isn't compared.
 */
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
  | 'lugar'
  | 'informe'
  | 'observaciones'
  | 'firmaCliente'
  | 'firmaTecnico'
> &
  RespuestasFicha & { lineas: readonly Renglon[] }

/** A sheet while somebody works on it: its fields and materials are saved together. */
export function nuevoFormularioHoja(
  hoja?: Hoja,
  nueva: Partial<Hoja> = {},
  control?: Pick<ControlHoja, 'ocupadaPor'>,
) {
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  // As the user has it before him: after each saving, what he saved.
  let vista =
    hoja ??
    hojas.nuevo({
      tipo: tipoUsual(),
      persona: obtenerListaUsuarios().yo,
      fechaProgramada: new Date(),
      ...nueva,
    })
  let vistos = hoja ? materialesDe(hoja.idUuid) : []
  // Compared by identity further down: `lineas !== conocidas` is how saving and checking know that
  // the materials were touched. Whatever replaces the rows from outside must therefore replace
  // this array as well.
  let conocidas: readonly Renglon[] = vistos.map(aRenglon)
  // `f` is declared further down, so these two functions mustn't be called before it exists.
  const renglones = renglonesDeVenta({
    leer: () => f.datos.lineas,
    poner: lineas => f.cambiar('lineas', lineas),
  })
  const faltaEnMateriales = () => {
    // The sale that they stand in wouldn't know of more, nor of fewer.
    const cobrados = hoja && hojas.porUuid(hoja.idUuid)?.venta && 'lineas' in f.cambios
    return cobrados ? MATERIALES_COBRADOS : renglones.falta
  }
  /** What was agreed before isn't asked again. */
  const sinAcordar = () =>
    lineasAcordadas(renglones).filter((_, i) => !conocidas.includes(f.datos.lineas[i]!))
  const inicial: DatosDeHoja = {
    titulo: vista.titulo,
    tipo: vista.tipo,
    descripcion: vista.descripcion,
    persona: vista.persona,
    cliente: vista.cliente,
    lugar: vista.lugar,
    informe: vista.informe,
    observaciones: vista.observaciones,
    firmaCliente: vista.firmaCliente,
    firmaTecnico: vista.firmaTecnico,
    ...fichaDe(vista),
    lineas: conocidas,
  }
  const f: Formulario<DatosDeHoja, Hoja> = new Formulario<DatosDeHoja, Hoja>(inicial, {
    campos: { titulo: { etiqueta: 'Título', obligatorio: 'El título es obligatorio' } },
    // The sheet is looked up anew at each call, so one that gets closed elsewhere locks while it
    // is open here. The one passed in serves when the list doesn't have it.
    puedeEditar: () => !control?.ocupadaPor && (!hoja || !estaCerrada(hojas.porUuid(hoja.idUuid) ?? hoja)),
    revisar: ({ lineas }) => {
      const mensaje = lineas !== conocidas && faltaEnMateriales()
      return mensaje ? { campo: 'lineas', mensaje, titulo: 'Materiales' } : undefined
    },
    async guardar({ lineas, ...datos }, identidad) {
      const conMateriales = lineas !== conocidas
      const acordadas = lineasAcordadas(renglones)
      // Without an agreement on the prices this ends before anything is written, and the starting
      // state stays as it was.
      if (conMateriales && !(await acordarPrecios(sinAcordar()))) return undefined
      const idUuid = hoja?.idUuid ?? identidad
      // Pairs old and new materials by id. With A and B seen before and A and C in the form, A
      // goes with its old self, C with undefined, and B stays in the map to be removed. Untouched
      // materials pair with themselves, so none is left over.
      const quedan = new Map(vistos.map(visto => [visto.idUuid, visto]))
      const nuevos = !conMateriales
        ? vistos
        : acordadas.map(({ articulo, nombre: descripcion, cantidad, precio }, i): MaterialHoja => {
            // Agreed lines and rows run parallel: the id comes from the row at the same index,
            // which keeps a material's identity across savings.
            const { clave } = lineas[i]!
            return { idUuid: clave, articulo, descripcion, cantidad, precio, hoja: idUuid }
          })
      const partes = nuevos.map(material => {
        const visto = quedan.get(material.idUuid)
        quedan.delete(material.idUuid)
        return materiales.cambio(material, visto)
      })
      const sobran = [...quedan.values()]
      const escrita = { ...vista, ...datos, idUuid }
      const actual = hoja && hojas.porUuid(idUuid)
      const deOtros = actual && { informe: actual.informe, observaciones: actual.observaciones }
      // The base gets the current texts put in, so the merged ones are set against what the list
      // holds now and not against what this user once saw.
      const guardada = await hojas.guardar(
        { ...escrita, ...(deOtros && juntarTextos(vista, deOtros, escrita)) },
        hoja && { ...vista, ...deOtros },
        unirPartes([...partes, sobran.length > 0 && materiales.baja(sobran)]),
      )
      // Reached only once saving has succeeded; after a failure the next attempt still compares
      // with the old state. `vista` takes the text as typed here, not the merged one, so
      // `ponerAlDia` sees the difference and brings the merged text into the form.
      vista = escrita
      vistos = nuevos
      conocidas = lineas
      return guardada
    },
    alFallar: 'No se pudo guardar la hoja. Lo que escribiste sigue aquí.',
  })
  /** What others write meanwhile shows at once, except where somebody is writing himself. */
  const ponerAlDia = () => {
    const actual = hoja && hojas.porUuid(hoja.idUuid)
    // While `guardar` runs it still needs the starting state as it is. The reaction also reads
    // `f.guardando`, so it comes back here once that changes.
    if (!actual || f.guardando) return
    const { cambios } = f
    for (const campo of Object.keys(inicial) as (keyof DatosDeHoja)[]) {
      // A field with edits keeps its old value in `vista` too: `juntarTextos` needs that as the
      // common base of both versions.
      if (campo in cambios) continue
      if (campo === 'lineas') {
        const suyos = materialesDe(actual.idUuid)
        if (comoTexto(suyos) === comoTexto(vistos)) continue
        vistos = suyos
        conocidas = suyos.map(aRenglon)
        f.completar('lineas', conocidas)
      } else if (campo === 'informe' && conDirecciones(vista.informe) === conDirecciones(actual.informe)) {
        // Only its pictures have come to the cloud, and whoever writes keeps his place.
      } else if (actual[campo] !== vista[campo]) {
        vista = { ...vista, [campo]: actual[campo] }
        f.completar(campo, actual[campo] as never)
      }
    }
  }
  // A new sheet has nothing to follow. The function returns a fresh array each time, so a change
  // in whatever it reads runs `ponerAlDia`.
  const soltar =
    hoja &&
    reaction(
      () => [hojas.porUuid(hoja.idUuid), materialesDe(hoja.idUuid), f.cambios, f.guardando],
      ponerAlDia,
    )
  /** What can be saved while somebody works on it: a material without its price holds up nothing else. */
  const seGuardaSola = (): SeGuarda<DatosDeHoja> => {
    if (!f.puedeEditar || !f.datos.titulo.trim()) return false
    return faltaEnMateriales() || preciosBajos(sinAcordar()).length ? ['lineas'] : true
  }
  return { f, renglones, seGuardaSola, alCerrar: () => soltar?.() }
}

export type EdicionHoja = ReturnType<typeof nuevoFormularioHoja>
