import { styled } from '@mui/material/styles'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Icono } from '#ui/text/Icono'
import type { RevisionConcepto } from '../revisarFacturacion'

const Lista = styled('ul')(({ theme: { palette } }) => ({
  margin: 0,
  padding: 0,
  listStyle: 'none',
  maxHeight: 240,
  overflowY: 'auto',
  border: `1px solid ${palette.divider}`,
  borderRadius: 10,
  // On a phone the button goes below: beside it a name would have a word on each line.
  '& li': { display: 'flex', flexWrap: 'wrap', gap: 10, alignItems: 'start', padding: '8px 12px' },
  '& li + li': { borderTop: `1px solid ${palette.divider}` },
  '& li > div': { flex: '1 1 150px', minWidth: 0 },
  '& strong': { fontSize: 14, fontWeight: 600, overflowWrap: 'anywhere' },
  '& small': { display: 'block', fontSize: 13, color: palette.text.secondary },
  '& small.falla': { color: palette.error.main },
  '& .bien': { color: palette.success.main },
  '& .mal': { color: palette.error.main },
}))

interface PropsConceptos {
  conceptos: readonly RevisionConcepto[]
  /** Lets the user give a line its keys; where missing, they are only shown. */
  alCapturar?: (concepto: RevisionConcepto) => unknown
  /** Keys that a line has can be wrong, too. */
  conClaves?: boolean
}

/** The lines of an invoice, each with what is still wrong with it; those come first. */
export function ConceptosFactura({ conceptos, alCapturar, conClaves = false }: PropsConceptos) {
  const orden = [...conceptos].sort((a, b) => Math.sign(b.faltantes.length) - Math.sign(a.faltantes.length))
  return (
    <Lista aria-label="Artículos (conceptos)">
      {orden.map(concepto => {
        const { faltantes, titulo, resumen, lugar, capturable } = concepto
        const bien = faltantes.length === 0
        return (
          <li key={lugar}>
            <span className={bien ? 'bien' : 'mal'}>
              <Icono nombre={bien ? 'check_circle_outline' : 'error_outline'} tamano={20} />
            </span>
            <div>
              <strong>{titulo}</strong>
              {bien && <small>{resumen}</small>}
              {faltantes.map(falta => (
                <small key={falta} className="falla">
                  {falta}
                </small>
              ))}
            </div>
            {capturable && alCapturar && (
              <Boton
                variante="tonal"
                icono="edit_outlined"
                etiqueta="Capturar claves SAT"
                alPresionar={() => alCapturar(concepto)}
              />
            )}
            {bien && conClaves && alCapturar && (
              <BotonIcono
                icono="edit_outlined"
                etiqueta={`Cambiar claves SAT de ${titulo}`}
                alPresionar={() => alCapturar(concepto)}
              />
            )}
          </li>
        )
      })}
    </Lista>
  )
}
