/*
 * Lets the user choose how often the cash is cut and shows where the current period stands. The
 * mode decides which further fields appear: two days for a week, one for a month, none for the
 * others. Each choice goes straight into PreferenciasApp, and the last line is asked of
 * ServicioCaja anew on every render, so the section holds no copy of either.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ModoCorteCaja } from '#data/settings/estadoCorte'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Desplegable } from '#ui/fields/Desplegable'
import { hoy } from '#ui/hoy'
import { Seccion } from '#ui/pages/Seccion'
import { DIAS_SEMANA } from '#ui/text/diasSemana'
import { NOMBRES_AJUSTES } from '../nombresAjustes'

/**
 * Every ModoCorteCaja needs an entry: the explanation under the field is looked up by mode without
 * allowing for a miss.
 */
const MODOS: readonly { valor: ModoCorteCaja; etiqueta: string; explicacion: string }[] = [
  {
    valor: 'libre',
    etiqueta: 'Libre (indefinido)',
    explicacion: 'Corte sobre corte, sin mirar la fecha. Puedes hacer varios el mismo día.',
  },
  {
    valor: 'diario',
    etiqueta: 'Diario',
    explicacion: 'Se espera al menos un corte por día. Los extras del mismo día son opcionales.',
  },
  {
    valor: 'semanal',
    etiqueta: 'Semanal',
    explicacion: 'La semana corre del día inicio al día cierre; ese día “toca” cortar.',
  },
  {
    valor: 'mensual',
    etiqueta: 'Mensual',
    explicacion: 'Se espera un corte el día del mes elegido (o el último día si el mes es más corto).',
  },
]

/**
 * Stored days count from 1, not 0: the first name in DIAS_SEMANA has the value 1, the seventh 7.
 */
const DIAS = DIAS_SEMANA.map((etiqueta, n) => ({ valor: n + 1, etiqueta }))
/**
 * Ends at 28 because every month has that day, February too; a 30 would be missing there.
 */
const DIAS_MES = Array.from({ length: 28 }, (_, n) => ({ valor: n + 1, etiqueta: `Día ${n + 1}` }))

const Cuerpo = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 10,
  '& p': { margin: 0, fontSize: 13.5, color: palette.text.secondary },
  '& p.estado': { fontWeight: 600 },
  '& .semana': { display: 'grid', gridTemplateColumns: '1fr 1fr', gap: 8 },
}))

/**
 * Takes both days although only one field was changed: the caller passes the other as it stands,
 * since only the pair tells whether the week is in order.
 */
async function cambiarSemana(desde: number, hasta: number): Promise<void> {
  // One change for both, so no half-updated week is stored in between.
  await buscar('PreferenciasApp').cambiar({ corteSemanaDesde: desde, corteSemanaHasta: hasta })
  // From 5 to 2 brings the notice, as 2 < 5; from 3 to 3 does not, and neither does 1 to 7.
  if (hasta < desde)
    mostrarAviso(
      'Corte de caja',
      'La semana no puede cerrar antes del día en que empieza: quedó de lunes a domingo.',
    )
}

/** How often the cash is cut, and whether a cut is due. */
export const SeccionCorteCaja = observer(() => {
  const preferencias = buscar('PreferenciasApp')
  const { corteModo, corteSemanaDesde, corteSemanaHasta, corteDiaMes } = preferencias
  // Judged for today, by the settings as they are stored.
  const { periodo, texto } = buscar('ServicioCaja').estadoCorte(hoy())
  return (
    <Seccion
      titulo="Corte de caja"
      icono="point_of_sale_outlined"
      subtitulo="Periodicidad y día de cierre para tus cortes."
    >
      <Cuerpo>
        <Desplegable
          etiqueta={NOMBRES_AJUSTES.modoCorteCaja}
          valor={corteModo}
          opciones={MODOS}
          alCambiar={modo => preferencias.cambiar({ corteModo: modo })}
        />
        <p>{MODOS.find(({ valor }) => valor === corteModo)!.explicacion}</p>
        {corteModo === 'semanal' && (
          <div className="semana">
            <Desplegable
              etiqueta="Desde"
              valor={corteSemanaDesde}
              opciones={DIAS}
              alCambiar={desde => cambiarSemana(desde, corteSemanaHasta)}
            />
            <Desplegable
              etiqueta="Hasta (cierre)"
              valor={corteSemanaHasta}
              opciones={DIAS}
              alCambiar={hasta => cambiarSemana(corteSemanaDesde, hasta)}
            />
          </div>
        )}
        {corteModo === 'mensual' && (
          <Desplegable
            etiqueta={NOMBRES_AJUSTES.corteDiaMes}
            valor={corteDiaMes}
            opciones={DIAS_MES}
            alCambiar={dia => preferencias.cambiar({ corteDiaMes: dia })}
          />
        )}
        <p className="estado">{`${periodo} · ${texto}`}</p>
      </Cuerpo>
    </Seccion>
  )
})
