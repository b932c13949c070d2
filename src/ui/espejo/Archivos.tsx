/*
 * Samples of the import page and of the tabs, with made-up data. The import describes a client
 * with a name and a phone, from the template through reading and preview to a pretended save.
 * Neither sample writes anything.
 */
import { useState } from 'react'
import {
  FilaInvalida,
  type Importacion,
  leerConPlantilla,
  textoCeldaImportada,
} from '#ui/archivos/importacion'
import { PaginaImportar } from '#ui/archivos/PaginaImportar'
import { CuerpoPagina } from '#ui/paginas/CuerpoPagina'
import { Pestanas } from '#ui/paginas/Pestanas'

interface Fila {
  nombre: string
  telefono: string
}

/**
 * The columns of the template carry the same names that leer asks for below, so a filled template
 * can be read back.
 */
const importacion: Importacion<Fila> = {
  titulo: 'Importar clientes',
  ayuda:
    'Descarga la plantilla, llénala con tus clientes y súbela. Primero ves una vista previa; nada se guarda hasta que importes.',
  plantilla: {
    nombreArchivo: 'plantilla_clientes',
    hojas: [
      {
        nombre: 'Clientes',
        filas: [
          ['nombre', 'telefono'],
          ['María López', '2221234567'],
        ],
        anchosColumna: [30, 14],
      },
    ],
  },
  leer: tabla =>
    leerConPlantilla(tabla, {
      columnas: { nombre: ['cliente', 'razon_social'], telefono: ['tel', 'celular'] },
      requerida: 'nombre',
      faltaRequerida: 'Falta la columna "nombre"',
      leerFila(celda) {
        const nombre = textoCeldaImportada(celda('nombre'), 120)
        // The name is the one value a row can't do without; an empty phone is let through.
        if (!nombre) throw new FilaInvalida('Falta el nombre')
        return { nombre, telefono: textoCeldaImportada(celda('telefono'), 20) }
      },
    }),
  describir: ({ nombre, telefono }) => ({ titulo: nombre, detalle: telefono }),
  // Saves nothing: it only reports each row, counted from 1, and waits 2 ms between them so that
  // the advance can be seen. Three rows report 1, 2, 3 and end as three created; an empty list
  // ends at once with zero.
  async importar(filas, avanzar) {
    for (let i = 1; i <= filas.length; i++) {
      avanzar(i)
      await new Promise(listo => setTimeout(listo, 2))
    }
    return { creados: filas.length, actualizados: 0, fallidos: 0 }
  },
  hayUltima: true,
  // A fixed answer; nothing is undone.
  deshacerUltima: async () => 3,
}

export const Importar = () => <PaginaImportar importacion={importacion} />

export function ConPestanas() {
  const [cuantos] = useState(3)
  // Called with a text, it gives back a function that draws the page, which is what contenido
  // receives, not a finished element.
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
        { clave: 'cargos', etiqueta: 'Cargos', icono: 'payments', contenido: texto('Cargos') },
        { clave: 'historial', etiqueta: 'Historial', icono: 'history', contenido: texto('Historial') },
      ]}
    />
  )
}
