import { elegirRegistro } from './elegirRegistro'
import { FilaLista } from './FilaLista'
import { ListaFiltrada } from './ListaFiltrada'

interface PorNombre<T> {
  readonly de: T
  readonly nombre: string
  readonly icono?: string
  readonly dato?: string
  readonly cifra?: string
}

/** One out of dozens: by name, and found by typing. */
export async function elegirPorNombre<T>(
  titulo: string,
  cosas: readonly PorNombre<T>[],
): Promise<T | undefined> {
  const lista = new ListaFiltrada<PorNombre<T> & { idUuid: string }>({
    fuente: () => todos,
    texto: ({ nombre, dato = '' }) => [nombre, dato],
    ordenes: { nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre } },
  })
  const todos = cosas.map((una, lugar) => ({ ...una, idUuid: `${lugar}` }))
  const elegido = await elegirRegistro({
    titulo,
    lista,
    nombre: ({ nombre }) => nombre,
    dibujar: ({ icono, nombre, dato, cifra }) => (
      <FilaLista icono={icono} titulo={nombre} datos={[dato]} cifra={cifra} />
    ),
  })
  return elegido?.de
}
