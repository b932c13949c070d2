/*
 * Shows in one dialog the materials of a sheet and, below them, the lines of each document linked
 * to it. Every source is first brought into the same shape, a titled group of lines with an
 * optional total, so one table layout draws them all. The groups are finished before the dialog
 * opens: it shows that moment and doesn't follow later changes.
 */
import { styled } from '@mui/material/styles'
import { cifrasVistas } from '#business/document/cifrasVistas'
import { comoSeLee } from '#business/document/comoSeLee'
import { type DetalleVenta, nombreComprador } from '#business/document/DocumentoVenta'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { buscar } from '#registry'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { documentosDe, nombrarDocumento, traerDocumentos } from '../ListaDocumentosHoja'
import { type Hoja, materialesDe, obtenerMaterialesHoja, tituloDeHoja, totalMateriales } from '../ListaHojas'

/**
 * Amounts stay numbers until they are drawn; importe is taken as given and not worked out again
 * from cantidad and precio.
 */
interface Linea {
  nombre: string
  cantidad: number
  precio: number
  importe: number
}

interface Grupo {
  titulo: string
  /** Whose it is, and how it stands. */
  detalle?: string
  lineas: readonly Linea[]
  /**
   * Takes the place of the lines when there are none, so each group has to say why it is empty.
   */
  vacio: string
  total?: string
}

/**
 * Styled by element, so the tables need no classes. 'td + td' reaches the second cell of a row,
 * its amount; the footer has a single cell and is aligned by its own style.
 */
const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 18,
  '& h3': { margin: '0 0 4px', fontSize: 15 },
  '& p': { margin: 0, color: palette.text.secondary },
  '& table': { width: '100%', borderCollapse: 'collapse' },
  '& td': { padding: '7px 0', borderTop: `1px solid ${palette.divider}`, verticalAlign: 'top' },
  '& td small': { display: 'block', fontSize: 13, color: palette.text.secondary },
  '& td + td': { paddingLeft: 14, textAlign: 'right', whiteSpace: 'nowrap', fontWeight: 600 },
  '& tfoot td': { fontWeight: 700 },
}))

/**
 * A document that couldn't be loaded still gives a group: without lines, detail or total, and with
 * a text that tells it from a document that has no lines. Prices and amounts come as lists beside
 * the items and are joined by index, 0 where one is missing.
 */
const deDocumento = (titulo: string, guardada: DetalleVenta | undefined): Grupo => {
  const venta = guardada && comoSeLee(guardada)
  const { importes, precios } = venta ? cifrasVistas(venta.items, venta, true) : { importes: [], precios: [] }
  return {
    titulo,
    detalle: venta && [nombreComprador(venta), venta.estadoDocumento].filter(Boolean).join(' · '),
    vacio: venta ? 'El documento no tiene líneas' : 'No se pudo cargar el detalle',
    lineas: (venta?.items ?? []).map((linea, i) => ({
      nombre: textoVisibleLinea(linea),
      cantidad: linea.cantidad,
      precio: precios[i] ?? 0,
      importe: importes[i] ?? 0,
    })),
    total: venta && `Total documento: ${formatearDinero(venta.total)}`,
  }
}

/** What was used for the work, and beside it what the customer was quoted or charged. */
export async function verMateriales(hoja: Hoja): Promise<void> {
  // Has to come first: materialesDe and documentosDe are not awaited, so they can only give what
  // is loaded by then.
  await Promise.all([obtenerMaterialesHoja().carga, traerDocumentos(hoja)])
  const materiales = materialesDe(hoja.idUuid)
  // The sheet's own group is there even without materials. The amount of a line comes from
  // totalMateriales with that one material, so lines and total are reckoned by the same rule.
  const grupos: Grupo[] = [
    {
      titulo: 'Materiales de la hoja',
      vacio: 'Sin materiales registrados en la hoja',
      lineas: materiales.map(({ descripcion: nombre, cantidad, precio }) => ({
        nombre,
        cantidad,
        precio,
        importe: totalMateriales([{ cantidad, precio }]),
      })),
      total: materiales.length ? `Total hoja: ${formatearDinero(totalMateriales(materiales))}` : undefined,
    },
  ]
  const documentos = documentosDe(hoja)
  // Loaded one after the other, which keeps the groups in the order of the documents.
  for (const documento of documentos)
    grupos.push(
      deDocumento(
        nombrarDocumento(documento),
        await buscar('ServicioVentas').cargarVentaLocal(documento.idUuid),
      ),
    )
  // Says outright that nothing is linked, which would otherwise look like a group that is missing.
  if (!documentos.length)
    grupos.push({
      titulo: 'Cotización / venta vinculada',
      vacio: 'Esta hoja no tiene cotización ni venta vinculada',
      lineas: [],
    })
  await abrirDialogo<void>(cerrar => (
    <MarcoDialogo
      titulo={`Materiales · ${tituloDeHoja(hoja)}`}
      icono="inventory_2_outlined"
      cerrar={cerrar}
      cancelar="Cerrar"
      ancho={600}
    >
      <Cuerpo>
        {grupos.map(({ titulo, detalle, lineas, vacio, total }) => (
          <section key={titulo}>
            <h3>{titulo}</h3>
            {detalle && <p>{detalle}</p>}
            {lineas.length === 0 && <p>{vacio}</p>}
            <table>
              <tbody>
                {lineas.map(({ nombre, cantidad, precio, importe }, i) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: they are only read
                  <tr key={i}>
                    <td>
                      {nombre}
                      <small>{`${formatearCantidad(cantidad)} × ${formatearDinero(precio)}`}</small>
                    </td>
                    <td>{formatearDinero(importe)}</td>
                  </tr>
                ))}
              </tbody>
              {total && (
                <tfoot>
                  <tr>
                    <td colSpan={2} style={{ textAlign: 'right' }}>
                      {total}
                    </td>
                  </tr>
                </tfoot>
              )}
            </table>
          </section>
        ))}
      </Cuerpo>
    </MarcoDialogo>
  ))
}
