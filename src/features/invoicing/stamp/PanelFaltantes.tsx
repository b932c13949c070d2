import { styled } from '@mui/material/styles'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Icono } from '#ui/text/Icono'
import type { RevisionConcepto } from '../revisarFacturacion'
import { ConceptosFactura } from './ConceptosFactura'

const SALIDAS = {
  cliente: { etiqueta: 'Corregir cliente', icono: 'person_outlined' },
  emisor: { etiqueta: 'Abrir SAT y facturación', icono: 'receipt_long_outlined' },
  revision: { etiqueta: 'Revisar factura', icono: 'fact_check_outlined' },
  otroReceptor: { etiqueta: 'Otro receptor', icono: 'person_search_outlined' },
}

/** Where the user goes from here. */
export type SalidaFaltantes = keyof typeof SALIDAS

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

interface Faltantes {
  folio: string
  faltantes: readonly string[]
  /** Lines with something wrong. */
  conceptos?: readonly RevisionConcepto[]
  /** The first one is what mostly helps. */
  salidas: readonly SalidaFaltantes[]
}

interface PropsPanel extends Faltantes {
  cerrar: (salida?: SalidaFaltantes) => void
}

function PanelFaltantes({ folio, faltantes, conceptos = [], salidas, cerrar }: PropsPanel) {
  const acciones = salidas.map(salida => ({ ...SALIDAS[salida], alPresionar: () => cerrar(salida) }))
  const principal = salidas[0] === 'otroReceptor' ? undefined : acciones[0]
  return (
    <MarcoDialogo
      titulo={`Falta corregir para facturar (${folio})`}
      icono="rule_outlined"
      ancho={560}
      cerrar={() => cerrar()}
      cancelar="Entendido"
      principal={principal}
      otras={acciones.filter(accion => accion !== principal)}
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
      </div>
    </MarcoDialogo>
  )
}

/** Shows all that keeps a sale from being invoiced; the answer is where the user wants to correct it. */
export const mostrarFaltantes = (datos: Faltantes): Promise<SalidaFaltantes | undefined> =>
  abrirDialogo(cerrar => <PanelFaltantes {...datos} cerrar={cerrar} />, 'faltantes-factura')
