import { styled } from '@mui/material/styles'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Icono } from '#ui/text/Icono'
import { conceptosPendientes, type RevisionFacturacion } from '../revisarFacturacion'
import { ConceptosFactura } from './ConceptosFactura'

/** Where the user goes from here. */
export type SalidaFaltantes = 'cliente' | 'emisor' | 'otroReceptor'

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

interface PropsPanel {
  folio: string
  revision: RevisionFacturacion
  /** A cash sale may be invoiced to somebody else. */
  otroReceptor: boolean
  cerrar: (salida?: SalidaFaltantes) => void
}

/** All that is missing for an invoice, with the way to where it is corrected. */
export function PanelFaltantes({ folio, revision, otroReceptor, cerrar }: PropsPanel) {
  const { faltantes } = revision
  const deEmisor = faltantes.some(falta => falta.startsWith('Facturación'))
  const deCliente = faltantes.some(falta => falta.startsWith('Cliente'))
  const pendientes = conceptosPendientes(revision)
  const principal = deCliente
    ? { etiqueta: 'Corregir cliente', icono: 'person_outlined', alPresionar: () => cerrar('cliente') }
    : deEmisor
      ? {
          etiqueta: 'Abrir SAT y facturación',
          icono: 'receipt_long_outlined',
          alPresionar: () => cerrar('emisor'),
        }
      : undefined
  return (
    <MarcoDialogo
      titulo={`Falta corregir para facturar (${folio})`}
      icono="rule_outlined"
      ancho={520}
      hoja
      cerrar={() => cerrar()}
      cancelar="Entendido"
      principal={principal}
      otras={
        otroReceptor
          ? [
              {
                etiqueta: 'Otro receptor',
                icono: 'person_search_outlined',
                alPresionar: () => cerrar('otroReceptor'),
              },
            ]
          : []
      }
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
        {pendientes.length > 0 && <ConceptosFactura conceptos={pendientes} />}
      </div>
    </MarcoDialogo>
  )
}
