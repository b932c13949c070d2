import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { contar } from '#ui/lists/NombreRegistros'
import type { Asiento } from '../Licencia'
import { type FormularioLicencia, leerMaximo, SIN_ASIENTO } from './formularioLicencia'

const Marco = styled('div')({
  display: 'grid',
  gap: 12,
  '& .asiento': {
    display: 'grid',
    gridTemplateColumns: 'repeat(auto-fit, minmax(min(100%, 150px), 1fr))',
    gap: 8,
    alignItems: 'end',
  },
  '& .cabeza': {
    gridColumn: '1 / -1',
    display: 'flex',
    alignItems: 'center',
    justifyContent: 'space-between',
    fontSize: 14,
    fontWeight: 700,
  },
})

/** As it is asked for one of many seats, and where there is just one. */
const CAMPOS: readonly [campo: keyof Asiento, deAsiento: string, unico: string][] = [
  ['persona', 'Persona', 'Persona / a quién'],
  ['equipo', 'Equipo', 'Equipo / máquina'],
  ['usuario', 'Usuario en el equipo', 'Usuario en el equipo'],
]

/** Who has it, on which machine: one, or as many as the account allows. */
export const Asientos = observer(({ de }: { de: FormularioLicencia }) => {
  const { asientos, compartida, maxAsientos } = de.datos
  const poner = (nuevos: readonly Asiento[]) => de.cambiar('asientos', nuevos)
  const agregar = () => {
    const maximo = leerMaximo(maxAsientos) ?? 1
    if (asientos.length >= maximo)
      return mostrarAviso('Límite', `Máximo ${contar(maximo, ['asiento', 'asientos'])}`)
    poner([...asientos, SIN_ASIENTO])
  }
  // Those that a single licence doesn't show are there again when it is shared after all.
  const todos = asientos.length || compartida ? asientos : [SIN_ASIENTO]
  const vistos = compartida ? todos : todos.slice(0, 1)
  return (
    <Marco data-campo="asientos">
      {vistos.map((asiento, lugar) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a seat is its place, and nothing is kept in its fields
        <div className="asiento" key={lugar}>
          <div className="cabeza">
            {compartida ? `Asiento ${lugar + 1}` : 'Asignación (opcional)'}
            {compartida && (
              <BotonIcono
                icono="delete_outline"
                etiqueta={`Quitar asiento ${lugar + 1}`}
                tamano={20}
                alPresionar={() => poner(asientos.toSpliced(lugar, 1))}
              />
            )}
          </div>
          {CAMPOS.map(([campo, deAsiento, unico]) => (
            <CampoTexto
              key={campo}
              etiqueta={compartida ? deAsiento : unico}
              valor={asiento[campo]}
              alCambiar={texto => poner(todos.with(lugar, { ...asiento, [campo]: texto }))}
            />
          ))}
        </div>
      ))}
      {compartida && (
        <Boton
          variante="tonal"
          icono="person_add_alt"
          etiqueta={`Agregar equipo (${asientos.length})`}
          alPresionar={agregar}
        />
      )}
    </Marco>
  )
})
