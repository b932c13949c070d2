import type { DatosPendiente } from '#nav/routes/Entrada'

/** How the forms with a draft of their own stand in the list of the background; for their `useDejarPendiente`. */

export interface EstadoEditorArticulo {
  idArticulo?: number
  nombre: string
  /** Any other text or picture has been entered. */
  conDatos: boolean
}

export const pendienteArticulo = ({
  idArticulo,
  nombre,
  conDatos,
}: EstadoEditorArticulo): DatosPendiente => ({
  tipo: 'agregar_articulo',
  ruta: '/agregar-articulo',
  titulo: idArticulo ? 'Editar artículo' : 'Agregar artículo',
  subtitulo: nombre.trim() || (conDatos ? 'Sin nombre' : 'Formulario abierto'),
  claveRecurso: String(idArticulo ?? 'nuevo'),
  args: idArticulo ? { idArticulo } : {},
})

export interface EstadoIngreso {
  encabezado: string
  lineas: number
  conDatos: boolean
  /** A purchase document has been read and waits for its review. */
  precarga: boolean
}

export const pendienteIngreso = ({
  encabezado,
  lineas,
  conDatos,
  precarga,
}: EstadoIngreso): DatosPendiente => ({
  tipo: 'ingreso_mercancia',
  ruta: '/ingreso-mercancia',
  titulo: 'Ingreso mercancía',
  subtitulo: precarga
    ? 'Precarga pendiente'
    : encabezado.trim() ||
      (lineas > 0 ? `${lineas} línea(s)` : conDatos ? 'Ingreso de mercancía' : 'Formulario abierto'),
  claveRecurso: 'activo',
  args: {},
})

export interface EstadoReportesDinero {
  pregunta: string
  lineasReorden: number
  anomalias: number
}

export const pendienteReportesDinero = ({
  pregunta,
  lineasReorden,
  anomalias,
}: EstadoReportesDinero): DatosPendiente => ({
  tipo: 'reportes_dinero',
  ruta: '/reportes-dinero',
  titulo: 'Dinero e IA',
  subtitulo:
    pregunta.trim() ||
    (lineasReorden > 0
      ? `Reorden: ${lineasReorden} artículo(s)`
      : anomalias > 0
        ? `Anomalías: ${anomalias}`
        : 'Preguntas, reorden y anomalías'),
  claveRecurso: 'activo',
  args: {},
})
