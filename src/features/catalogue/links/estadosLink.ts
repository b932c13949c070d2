/*
 * Ties each state of a link to its wording and icon, and holds the actions that a link offers:
 * check, open, correct. Checking goes through ListaLinks, which stores the result, and ends in a
 * notice. Correcting opens the product's editor and goes on to a check if the address has changed.
 * The list of links and its rows take filters, look and buttons from the one estadosLink object.
 */
import { puedeEditarArticulos } from '#nav/access/permisos'
import { abrirRuta } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { abrirEnlaceExterno } from '#ui/text/abrirEnlaceExterno'
import { type EstadoLink, type LinkArticulo, obtenerListaLinks } from './ListaLinks'

export async function abrirLink({ url }: { url: string }): Promise<void> {
  if (!(await abrirEnlaceExterno(url))) mostrarAviso('Link', `No se pudo abrir ${url}`)
}

async function verificar(link: LinkArticulo) {
  // every() is also true for an empty list: when no kind of network is known, nothing is asked
  // either.
  if (plataforma().red.tipos.every(tipo => tipo === 'ninguna'))
    return mostrarAviso('Links', 'Sin internet no se puede revisar la página.')
  // It may take its time, and on a phone no button tells.
  mostrarAviso('Links', 'Revisando la página…', { segundos: 35 })
  const { estado, detalle } = await obtenerListaLinks().verificar(link)
  // ESTADOS is declared further down, which works because it is read only when somebody checks a
  // link, long after the module has loaded.
  const { etiqueta } = ESTADOS[estado]
  // A page that works comes with an empty detail, so the fallback text is for OK; the other
  // results bring their own reason.
  mostrarAviso(`Link: ${etiqueta.toLowerCase()}`, detalle || 'La página responde bien')
}

/** With the cursor in the address: pasted into the price, what figures it has would be the new one. It is looked at as soon as it is there. */
async function corregir({ articulo, url }: LinkArticulo) {
  await abrirRuta('/agregar-articulo', { consulta: { id: articulo.idUuid, ajuste: 'urlWeb' } })
  // Looked up again by its id, since the link handed in still has the address from before the
  // edit.
  const nuevo = buscar('ListaArticulos').porUuid(articulo.idUuid)
  const link = nuevo && obtenerListaLinks().deArticulo(nuevo)
  // With the address removed there is no link, and with the same one nothing new to learn: neither
  // is checked.
  if (link && link.url !== url) await verificar(link)
}

/**
 * The keys have to cover EstadoLink, as verificar looks up the label by the state it gets back.
 */
const ESTADOS = {
  ROTO: {
    etiqueta: 'Link roto',
    filtro: 'Rotos',
    icono: 'link_off',
    tono: 'error',
    sinNada: 'Todo en orden: no hay links por revisar',
  },
  NO_VERIFICABLE: {
    etiqueta: 'No verificable',
    filtro: 'No verificables',
    icono: 'help_outline',
    tono: 'aviso',
    sinNada: 'No hay links bloqueados para revisión automática',
  },
  PENDIENTE: { etiqueta: 'Sin revisar', filtro: 'Sin revisar', icono: 'link' },
  OK: { etiqueta: 'Funciona', filtro: 'Funcionan', icono: 'link', tono: 'exito' },
} as const

export const estadosLink = new EstadosRegistro<LinkArticulo, EstadoLink>({
  de: ({ estado }) => estado,
  estados: ESTADOS,
  acciones: [
    { icono: 'refresh', etiqueta: 'Verificar ahora', hacer: verificar },
    { icono: 'open_in_new', etiqueta: 'Abrir', hacer: abrirLink },
    {
      icono: 'edit_outlined',
      etiqueta: 'Corregir link',
      // A function, so the permission is asked when the actions are needed and not once when the
      // module loads.
      visible: () => puedeEditarArticulos(),
      hacer: corregir,
    },
  ],
  titulo: 'Links',
})
