/*
 * Lists what keeps a sale from being invoiced and resolves to the way out the user picked.
 * `mostrarFaltantes` opens the panel and gives it `cerrar`; the buttons for corrections and
 * receivers close it with their own key, and the caller acts on that key. Dismissing it resolves
 * to undefined. The preview is different: it calls `verPrevia` and leaves the panel open.
 */
import { styled } from '@mui/material/styles'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Boton } from '#ui/fields/Boton'
import { Seccion } from '#ui/pages/Seccion'
import { Icono } from '#ui/text/Icono'
import type { RevisionConcepto } from '../revisarFacturacion'
import { ConceptosFactura } from './ConceptosFactura'

/**
 * The keys are the answers of the panel, not just names of buttons: `DondeSeCorrige` is derived
 * from them. A new entry here widens the type, and callers have to handle it.
 */
const SALIDAS = {
  cliente: { etiqueta: 'Corregir cliente', icono: 'person_outlined' },
  emisor: { etiqueta: 'Abrir SAT y facturación', icono: 'receipt_long_outlined' },
  revision: { etiqueta: 'Revisar factura', icono: 'fact_check_outlined' },
}

/** Who else may get the invoice. */
const RECEPTORES = {
  publico: { etiqueta: 'Público en general (XAXX010101000)', icono: 'storefront' },
  catalogo: { etiqueta: 'Elegir cliente con datos fiscales', icono: 'person_search_outlined' },
}

export type DondeSeCorrige = keyof typeof SALIDAS
/** Where the user goes from here. */
export type SalidaFaltantes = DondeSeCorrige | keyof typeof RECEPTORES

const Faltas = styled('ul')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 8,
  margin: 0,
  padding: 0,
  listStyle: 'none',
  fontSize: 14,
  '& li': { display: 'flex', gap: 10, alignItems: 'start' },
  '& .icono': { color: palette.error.main },
}))

export interface Faltantes {
  folio: string
  /**
   * Shown as they are, and each text is also the React key of its row, so the same text must not
   * appear twice.
   */
  faltantes: readonly string[]
  /** Lines with something wrong. */
  conceptos?: readonly RevisionConcepto[]
  /** The first one is what mostly helps. */
  salidas: readonly DondeSeCorrige[]
  /**
   * Left out or empty, the section for changing the receiver doesn't appear.
   */
  receptores?: readonly (keyof typeof RECEPTORES)[]
  /** Lines of a tape may still be owed. */
  pagada: boolean
  /** Shows the invoice as it would be by now. */
  verPrevia: () => unknown
}

interface PropsPanel extends Faltantes {
  /**
   * No argument means that the user only took note and chose no way out.
   */
  cerrar: (salida?: SalidaFaltantes) => void
}

function PanelFaltantes({
  folio,
  faltantes,
  conceptos = [],
  salidas,
  receptores = [],
  pagada,
  verPrevia,
  cerrar,
}: PropsPanel) {
  // The order of `salidas` decides the place of the buttons. With cliente and revision, "Corregir
  // cliente" becomes the main one and "Revisar factura" comes after "Previa". An empty list leaves
  // `principal` undefined, and only the preview remains among the others.
  const acciones = salidas.map(salida => ({ ...SALIDAS[salida], alPresionar: () => cerrar(salida) }))
  return (
    <MarcoDialogo
      titulo={`Falta corregir para facturar (${folio})`}
      subtitulo="Completa o corrige estos datos antes de continuar:"
      icono="rule_outlined"
      ancho={560}
      cerrar={() => cerrar()}
      cancelar="Entendido"
      principal={acciones[0]}
      otras={[
        { etiqueta: 'Previa', icono: 'picture_as_pdf_outlined', alPresionar: verPrevia },
        ...acciones.slice(1),
      ]}
    >
      <div style={{ display: 'grid', gap: 14 }}>
        <Faltas>
          {faltantes.map(falta => (
            <li key={falta}>
              <Icono nombre="error_outline" tamano={20} />
              {falta}
            </li>
          ))}
        </Faltas>
        {conceptos.length > 0 && <ConceptosFactura conceptos={conceptos} />}
        {receptores.length > 0 && (
          <Seccion
            titulo="¿A quién se factura?"
            subtitulo={`Cambia el receptor de esta venta sin salir de aquí${pagada ? '; la venta sigue de contado y pagada' : ''}.`}
          >
            {receptores.map(receptor => (
              <Boton
                key={receptor}
                variante="tonal"
                {...RECEPTORES[receptor]}
                alPresionar={() => cerrar(receptor)}
              />
            ))}
          </Seccion>
        )}
      </div>
    </MarcoDialogo>
  )
}

/** Shows all that keeps a sale from being invoiced; the answer is where the user wants to correct it. */
export const mostrarFaltantes = (datos: Faltantes): Promise<SalidaFaltantes | undefined> =>
  abrirDialogo(cerrar => <PanelFaltantes {...datos} cerrar={cerrar} />, 'faltantes-factura')
