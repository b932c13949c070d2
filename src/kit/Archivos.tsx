/*
 * Shows the import page, the record picker and the tabs at work with made-up customers, without
 * storing anything. `importacion` hands `PaginaImportar` the template, the reader, the description
 * of a row and an import that merely waits. `ConPestanas` draws three tabs, and a button in the
 * second opens the picker over `lista` through `elegir`.
 */
import { useState } from 'react'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import {
  FilaInvalida,
  hojasPlantilla,
  type Importacion,
  leerConPlantilla,
  textoCeldaImportada,
} from '#ui/files/importacion'
import { PaginaImportar } from '#ui/files/PaginaImportar'
import { porPorciones } from '#ui/files/porPorciones'
import { elegirRegistro } from '#ui/lists/elegirRegistro'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { Pestanas } from '#ui/pages/Pestanas'

/**
 * `nombre` is never empty in a row that was read from a file; `telefono` may be.
 */
interface Fila {
  nombre: string
  telefono: string
}

/**
 * Used both for the template and for reading, so the headings handed out are those understood
 * later. Its keys are the names that `leerFila` asks for with `celda`.
 */
const columnas = {
  nombre: {
    etiqueta: 'Nombre',
    otros: ['cliente', 'razon_social'],
    ayuda: 'Obligatorio.',
    ejemplo: 'María López',
  },
  telefono: { etiqueta: 'Teléfono', otros: ['tel', 'celular'], ayuda: '10 dígitos.', ejemplo: '2221234567' },
}

const importacion: Importacion<Fila> = {
  titulo: 'Importar clientes',
  ayuda:
    'Descarga la plantilla, llénala con tus clientes y súbela. Primero ves una vista previa; nada se guarda hasta que importes.',
  plantilla: {
    nombreArchivo: 'plantilla_clientes',
    hojas: hojasPlantilla({ hoja: 'Clientes', uno: 'cliente', columnas, notas: [] }),
  },
  leer: (tabla, elegidas) =>
    leerConPlantilla(tabla, {
      columnas,
      elegidas,
      requerida: 'nombre',
      faltaRequerida: 'Falta la columna "nombre"',
      leerFila(celda) {
        const nombre = textoCeldaImportada(celda('nombre'), 120)
        // The throw rejects a row without a name; a missing phone doesn't.
        if (!nombre) throw new FilaInvalida('Falta el nombre')
        return { nombre, telefono: textoCeldaImportada(celda('telefono'), 20) }
      },
    }),
  describir: ({ nombre, telefono }) => ({ titulo: nombre, detalle: telefono }),
  async importar(filas, progreso) {
    // Each call only waits 40 ms, which gives the progress something to show. What `porPorciones`
    // returns is reported as created, and nothing as updated.
    const creados = await porPorciones(filas, progreso, () => new Promise(listo => setTimeout(listo, 40)))
    return { creados, actualizados: 0 }
  },
  hayUltima: true,
  // A fixed number: there is no earlier import to undo.
  deshacerUltima: async () => 3,
}

export const Importar = () => <PaginaImportar importacion={importacion} />

const lista = new ListaFiltrada<Fila>({
  // Builds new objects on each call, so rows are told apart by `nombre`, which must stay unique.
  // The index closes the phone number: the first is 2221234560.
  fuente: () =>
    ['María López', 'Juan Pérez', 'Abarrotes La Luz'].map((nombre, n) => ({
      nombre,
      telefono: `222123456${n}`,
    })),
  clave: fila => fila.nombre,
  texto: fila => [fila.nombre, fila.telefono],
})

const elegir = async () => {
  const elegido = await elegirRegistro({
    titulo: 'Elegir cliente',
    icono: 'groups',
    lista,
    nombre: fila => fila.nombre,
    dibujar: fila => <FilaLista icono="person" titulo={fila.nombre} datos={[fila.telefono]} />,
    crear: 'Nuevo cliente',
    // The new customer is returned as the choice but not added to `lista`, so the next opening
    // doesn't show it.
    alCrear: async nombre => ({ nombre, telefono: '' }),
  })
  mostrarAviso('Elegido', elegido?.nombre ?? 'Nadie')
}

export function ConPestanas() {
  const [cuantos] = useState(3)
  // Returns a function that draws, not the drawing itself, since `contenido` is given a function
  // in each tab.
  const texto = (contenido: string) => () => <CuerpoPagina titulo={contenido}>{contenido}</CuerpoPagina>
  return (
    <Pestanas
      titulo="Cobranza"
      pestanas={[
        {
          clave: 'cuentas',
          etiqueta: 'Cuentas',
          icono: 'groups',
          cuenta: cuantos,
          contenido: texto('Cuentas'),
        },
        {
          clave: 'cargos',
          etiqueta: 'Cargos',
          icono: 'payments',
          contenido: () => <Boton etiqueta="Elegir registro" alPresionar={elegir} />,
        },
        { clave: 'historial', etiqueta: 'Historial', icono: 'history', contenido: texto('Historial') },
      ]}
    />
  )
}
