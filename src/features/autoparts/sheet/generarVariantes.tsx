/*
 * Lets the user choose which variants of a base article to make, and reports how many were made.
 * The ticks are kept in the dialog for each kind of family, while the variants that exist already
 * are read from the records on each render and left out of the choice. `crearVariantes` does the
 * making: on success the dialog closes with a result and the notice follows, on failure it stays
 * open with the ticks as they were.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { Casilla } from '#ui/fields/Casilla'
import { Desplegable } from '#ui/fields/Desplegable'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { contar } from '#ui/lists/NombreRegistros'
import { obtenerRefacciones } from '../IndiceRefacciones'
import {
  crearVariantes,
  ErrorVariante,
  FAMILIAS,
  type TipoFamilia,
  variantesHechas,
} from './variantesFamilia'

const Cuerpo = styled('div')({
  display: 'grid',
  gap: 14,
  '& p': { margin: 0, fontSize: 14 },
  '& .opciones': { display: 'flex', flexWrap: 'wrap', gap: 8 },
})

/**
 * `Object.keys` is typed as plain strings; the cast holds because the table is a fixed literal.
 * Its order is also that of the dropdown.
 */
const TIPOS = Object.keys(FAMILIAS) as TipoFamilia[]

interface Hecho {
  readonly cuantas: number
  /** They fit what their base fits. */
  readonly heredan: boolean
}

interface PropsDialogo {
  base: Articulo
  cerrar: (hecho?: Hecho) => void
}

const DialogoVariantesFamilia = observer(({ base, cerrar }: PropsDialogo) => {
  const [tipo, setTipo] = useState<TipoFamilia>('sobremedida')
  // One list per kind, so that switching the kind and back loses no ticks.
  const [elegidas, setElegidas] = useState<Readonly<Record<TipoFamilia, readonly string[]>>>({
    sobremedida: FAMILIAS.sobremedida.usuales,
    posicion: FAMILIAS.posicion.usuales,
    calidad: FAMILIAS.calidad.usuales,
  })
  const [conVehiculos, setConVehiculos] = useState(true)
  const hechas = variantesHechas(base, tipo)
  // Ticks of existing variants drop out here without touching the state: with `.010`, `.020` and
  // `.030` ticked and `.020` made already, two are left and the button counts two.
  const valores = elegidas[tipo].filter(valor => !hechas.has(valor))
  const generar = async () => {
    try {
      const { length: cuantas } = await crearVariantes(base, tipo, valores, conVehiculos)
      // `vehiculos` is declared further down, which works because this runs on a press, after the
      // render has finished. Inheriting counts only if the base has vehicles, as the box starts
      // ticked even when it isn't shown.
      cerrar({ cuantas, heredan: conVehiculos && vehiculos > 0 })
    } catch (error) {
      // An `ErrorVariante` names the number in the way and the user can act on it; anything else
      // gets a general sentence, with the error passed along.
      const mensaje = error instanceof ErrorVariante ? error.message : 'No se pudieron crear las variantes.'
      await avisoError(mensaje, { titulo: 'Variantes', error })
    }
  }
  const vehiculos = obtenerRefacciones().aplicacionesDe(base).length
  return (
    <MarcoDialogo
      titulo="Generar variantes de familia"
      icono="account_tree_outlined"
      ancho={480}
      cerrar={() => cerrar()}
      principal={{
        etiqueta: valores.length ? `Generar ${contar(valores.length, ['variante', 'variantes'])}` : 'Generar',
        deshabilitada: valores.length === 0,
        alPresionar: generar,
      }}
    >
      <Cuerpo>
        <p>Base: {base.nombre}</p>
        <Desplegable
          etiqueta="Tipo de familia"
          valor={tipo}
          opciones={TIPOS.map(valor => ({ valor, etiqueta: FAMILIAS[valor].etiqueta }))}
          alCambiar={setTipo}
        />
        <div className="opciones">
          {FAMILIAS[tipo].opciones.map(({ valor, etiqueta }) => (
            <FichaFiltro
              key={valor}
              etiqueta={hechas.has(valor) ? `${etiqueta}: ya está` : etiqueta}
              activo={valores.includes(valor)}
              deshabilitado={hechas.has(valor)}
              alCambiar={si =>
                setElegidas({
                  ...elegidas,
                  [tipo]: si ? [...elegidas[tipo], valor] : elegidas[tipo].filter(otro => otro !== valor),
                })
              }
            />
          ))}
        </div>
        {vehiculos > 0 && (
          <Casilla
            etiqueta="Heredar aplicaciones vehiculares del artículo padre"
            detalle={contar(vehiculos, ['vehículo', 'vehículos'])}
            valor={conVehiculos}
            alCambiar={setConVehiculos}
          />
        )}
      </Cuerpo>
    </MarcoDialogo>
  )
})

/** Oversizes, sides or qualities of a part in one go. */
export async function generarVariantes(base: Articulo): Promise<void> {
  // The dialog reads sheets and vehicles without waiting, so variants made earlier would seem to
  // be missing if it opened before this.
  await obtenerRefacciones().cargar()
  // Giving up resolves to undefined; the defaults turn that into a count of 0, which shows no
  // notice.
  const { cuantas = 0, heredan = false } =
    (await abrirDialogo<Hecho>(
      cerrar => <DialogoVariantesFamilia base={base} cerrar={cerrar} />,
      'variantes-de-familia',
    )) ?? {}
  const hechas = cuantas === 1 ? 'Se generó 1 variante' : `Se generaron ${cuantas} variantes`
  if (cuantas) avisarHecho(`${hechas}${heredan ? ' heredando compatibilidad' : ''}.`, 'Variantes creadas')
}
