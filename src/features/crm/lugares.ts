import type { Lugar } from '#nav/routes/lugares'

// biome-ignore format: a table
export const lugares: readonly Lugar[] = [
  { ruta: '/crm-expediente', titulo: 'CRM expediente', modulo: 'agenda_crm' },
  { ruta: '/crm-agenda', titulo: 'CRM agenda', pagina: () => import('./agenda/PantallaAgenda'), icono: 'event_note_outlined', abre: 'mod.crm pag.crm.agenda', modulo: 'agenda_crm', claves: 'mod.clientes pag.clientes.listar', mosaico: { orden: 3, titulo: 'Agenda CRM', icono: 'event_available_outlined', claves: 'mod.crm pag.crm.agenda' }, busqueda: { titulo: 'Mi agenda CRM', seccion: 'Clientes', palabras: 'citas recordatorio visitas llamadas seguimiento calendario' } },
  { ruta: '/hojas-trabajo', titulo: 'Hojas de trabajo', pagina: () => import('./sheets/PantallaHojas'), icono: 'assignment_outlined', abre: 'mod.crm pag.crm.hojas', modulo: 'hojas_trabajo', mosaico: { orden: 4, claves: 'pag.crm.hojas mod.crm' }, busqueda: { seccion: 'Hojas de trabajo', palabras: 'ordenes servicio visita tecnico reporte instalacion' } },
  { ruta: '/crm-servicio-detalle', titulo: 'CRM servicio', pagina: () => import('./sheet/PantallaHoja'), abre: 'mod.crm pag.crm.hojas', modulo: 'hojas_trabajo' },
  { ruta: '/crm-tareas', titulo: 'CRM tareas', pagina: () => import('./tasks/PantallaTareas'), icono: 'checklist_rtl_outlined', abre: 'mod.tareas pag.tareas.lista pag.tareas.equipo', modulo: 'tareas', claves: 'mod.tareas pag.tareas.lista', mosaico: { orden: 5, titulo: 'Tareas' }, busqueda: { titulo: 'Tareas y órdenes', seccion: 'Operaciones', palabras: 'pendientes trabajos asignar instalaciones ordenes' } },
  { ruta: '/listar-garantias-composturas', titulo: 'Garantías', icono: 'handyman_outlined', abre: 'mod.garantias_composturas pag.garantias_composturas.listar', modulo: 'garantias_composturas', mosaico: { orden: 18, titulo: 'Garantías Composturas' }, busqueda: { titulo: 'Garantías y composturas', seccion: 'Servicios', palabras: 'reparaciones taller servicio equipo reclamacion' } },
  { ruta: '/formulario-garantia-compostura', titulo: 'Garantía / compostura', abre: 'mod.garantias_composturas pag.garantias_composturas.listar acc.garantias_composturas.mutar', modulo: 'garantias_composturas' },
]
