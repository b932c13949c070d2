/*
 * Shows the concepts remembered from earlier invoices in a picker and gives back the keys of the
 * chosen one, without its description.
 */
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { type ClavesRenglon, type Concepto, obtenerListaConceptos } from './ListaConceptos'

/** What was invoiced before without being in the catalogue, most like `titulo` first: "recarga" has the same keys under any name. */
export async function elegirConcepto(titulo: string): Promise<ClavesRenglon | undefined> {
  const elegido = await elegirRegistro({
    titulo: 'Conceptos guardados',
    icono: 'label_outlined',
    pista: 'Buscar concepto (recarga, servicio…)',
    lista: new ListaFiltrada<Concepto>({
      // Each call sorts anew, by the words shared with `titulo`, from the list as it stands then.
      fuente: () => obtenerListaConceptos().parecidosA(titulo),
      texto: ({ descripcion, claveProdServ }) => [descripcion, claveProdServ],
    }),
    nombre: ({ descripcion }) => descripcion,
    dibujar: ({ descripcion, claveProdServ, claveUnidad, objetoImp }) => (
      <FilaLista titulo={descripcion} datos={[claveProdServ, claveUnidad, `Obj ${objetoImp}`]} />
    ),
  })
  if (!elegido) return undefined
  // The description stays behind: `aprender` spreads what it gets over another record, whose own
  // text it would replace.
  const { claveProdServ, claveUnidad, objetoImp } = elegido
  return { claveProdServ, claveUnidad, objetoImp }
}
