import { when } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { navegador } from '#nav/routes/navegador'
import { avisos, type Banner, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { precargaDeTexto } from '../editor/precargaDeTexto'
import { partirLectura } from '../search/codigoEntero'
import { esNombre } from '../search/coincidencias'
import { leerCodigo } from '../search/leerCodigo'

/**
 * Names a code that no product has, out of what was read. It stays in view while the next ones are scanned, and offers to add the product;
 * `sinPermiso` is the way on for those who may not; `mientras`: so long it can still be used here. Answers what it says and offers.
 */
export function avisarDesconocido(
  leido: string,
  alCrear: (articulo: Articulo) => unknown,
  { sinPermiso = '', mientras }: { sinPermiso?: string; mientras?: () => boolean } = {},
): Pick<Banner, 'mensaje' | 'accion'> {
  const { codigo } = partirLectura(leido)
  const crear = async () => {
    const articulo = await abrirFormularioArticulo({ precarga: precargaDeTexto(leido) })
    if (!articulo) return
    // It may have got another name or code than the one that was missing.
    avisos.retirar(mensaje)
    await alCrear(articulo)
  }
  const edita = puedeEditarArticulos()
  const mensaje = `${esNombre(codigo) ? 'No tienes ningún artículo que se llame' : 'No existe ningún artículo con el código'}: ${codigo}${edita ? '' : sinPermiso}`
  const accion = edita ? { etiqueta: 'Dar de alta', alPresionar: crear, mientras } : undefined
  mostrarBannerAviso({
    titulo: 'Artículo no encontrado',
    mensaje,
    tono: 'aviso',
    segundos: 60,
    insiste: true,
    accion,
  })
  // It belongs to the page on which the code was scanned.
  const { pagina } = navegador
  // … and is settled once a product has it.
  void when(() => navegador.pagina !== pagina || leerCodigo(codigo).exacto).then(() =>
    avisos.retirar(mensaje),
  )
  return { mensaje, accion }
}
