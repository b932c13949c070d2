/*
 * Wraps plain options as rows of a searchable list, lets the user pick one and hands back the
 * value behind it, or undefined when nothing was chosen.
 */
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'

interface Conjunto<T> {
  readonly de: T
  readonly nombre: string
  readonly dato: string
  readonly cifra?: string
}

/** One kit or template out of dozens: by name, and found by typing. */
export async function elegirConjunto<T>(
  titulo: string,
  icono: string,
  conjuntos: readonly Conjunto<T>[],
): Promise<T | undefined> {
  const lista = new ListaFiltrada<Conjunto<T> & { idUuid: string }>({
    fuente: () => todos,
    texto: ({ nombre, dato }) => [nombre, dato],
    ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
  })
  // The place in the array serves as key, so two options with the same name stay apart.
  const todos = conjuntos.map((uno, lugar) => ({ ...uno, idUuid: `${lugar}` }))
  const elegido = await elegirRegistro({
    titulo,
    lista,
    nombre: ({ nombre }) => nombre,
    dibujar: ({ nombre, dato, cifra }) => (
      <FilaLista icono={icono} titulo={nombre} datos={[dato]} cifra={cifra} />
    ),
  })
  return elegido?.de
}
