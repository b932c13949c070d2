/*
 * Builds a PDF of sample labels and opens it in a dialog, under warnings about what the label has
 * no room for. The samples go through the same pdfDeEtiquetas for any kind of printer, while the
 * warnings come from asking the layout code about each label. The dialog opens once the PDF is
 * done, with the bytes and counts fixed by then.
 */
import { PaginasPdf } from '#features/documents/puertas'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { abrirDialogo, ejecutarConProgreso } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { contar } from '#ui/lists/NombreRegistros'
import { type ConfigEtiquetas, medidasEtiqueta } from './ConfigEtiquetas'
import type { EtiquetaParaImprimir } from './EtiquetaParaImprimir'
import { llevaBarras, pdfDeEtiquetas } from './imprimirEtiquetas'
import { cabePrecioTspl } from './programaTspl'

/** So many show what they look like. */
const MUESTRAS = 20

/** Shows the first labels, one of each article, and says what doesn't fit on them. */
export async function verEtiquetas(
  etiquetas: readonly EtiquetaParaImprimir[],
  config: ConfigEtiquetas,
  titulo: string,
): Promise<void> {
  // One copy of each is enough to look at: an article with 50 copies would otherwise fill the
  // preview with the same label.
  const muestras = etiquetas.slice(0, MUESTRAS).map(etiqueta => ({ ...etiqueta, copias: 1 }))
  const bytes = await ejecutarConProgreso('Generando etiquetas…', () => pdfDeEtiquetas(muestras, config))
  const { incluirPrecio, incluirCodigoBarras } = config
  // Counted over the whole list, not just the samples, so article 21 is warned about too. An
  // article with a blank code isn't counted: it has nothing to leave out.
  const sinBarras = incluirCodigoBarras
    ? etiquetas.filter(etiqueta => etiqueta.codigoBarras.trim() && !llevaBarras(etiqueta, config)).length
    : 0
  // The measure is of the TSPL layout, so it says nothing about labels of the 'SISTEMA' kind.
  const sinPrecio =
    config.tipo === 'SISTEMA' ? 0 : etiquetas.filter(etiqueta => !cabePrecioTspl(etiqueta, config)).length
  const subtitulo = [
    medidasEtiqueta(config),
    incluirPrecio && 'con precio',
    incluirCodigoBarras && 'con código de barras',
  ]
  // Not awaited: the caller goes on as soon as the dialog is open, not when it is closed.
  void abrirDialogo<void>(cerrar => (
    <MarcoDialogo
      titulo={titulo}
      subtitulo={subtitulo.filter(Boolean).join(' · ')}
      icono="qr_code_2"
      ancho={480}
      cerrar={cerrar}
      cancelar="Cerrar"
      sinMargen
    >
      {sinBarras > 0 && (
        <CajaAviso tono="aviso">
          {contar(sinBarras, ['artículo', 'artículos'])} sin código de barras: el suyo no cabe en la etiqueta.
        </CajaAviso>
      )}
      {sinPrecio > 0 && (
        <CajaAviso tono="aviso">
          {contar(sinPrecio, ['artículo', 'artículos'])} sin precio: el suyo no cabe en la etiqueta.
        </CajaAviso>
      )}
      <div style={{ display: 'flex', height: 'min(440px, 56dvh)' }}>
        <PaginasPdf bytes={bytes} />
      </div>
    </MarcoDialogo>
  ))
}
