/*
 * Lists the vehicles that a part fits inside the form of its sheet, and lets the user add or
 * remove them there. The links live in the form's `vehiculos` field, so both actions only change
 * the form and are kept or lost with it. Adding opens a dialog with a small form of its own, which
 * hands back one link, or nothing if the user gives up. Before that dialog opens, an empty
 * catalogue is filled with suggested vehicles, so there is something to choose from.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { avisarHecho } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Desplegable } from '#ui/fields/Desplegable'
import { Campo } from '#ui/forms/Campo'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { traerAVista } from '#ui/traerAVista'
import type { DatosFicha, VehiculoFicha } from '../DatosFicha'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { etiquetaVehiculo, textoAplicacion, textosVehiculo } from '../textos'
import { agregarDePrelista } from '../vehicles/aplicarPrelista'
import { vehiculoEscrito } from '../vehicles/clasificarConsulta'
import { editarVehiculo } from '../vehicles/editarVehiculo'
import { prelistaDe } from '../vehicles/prelistas'
import { OPCIONES_SEGMENTO } from '../vehicles/segmentos'
import { POSICIONES } from '../vocabulario'

const Marco = styled('section')(({ theme: { palette } }) => ({
  '& .cabeza': { display: 'flex', alignItems: 'center', gap: 8 },
  '& h3': { flex: 1, margin: 0, fontSize: 14, fontWeight: 700 },
  '& ul': { margin: 0, padding: 0, listStyle: 'none' },
  '& li': { display: 'flex', alignItems: 'center', gap: 8, borderTop: `1px solid ${palette.divider}` },
  '& li > div': { flex: '1 1 0', minWidth: 0, padding: '6px 0', fontSize: 14, overflowWrap: 'anywhere' },
  '& small': { display: 'block', fontSize: 13, color: palette.text.secondary },
}))

/** Nobody links a vehicle of an empty list: the ones that the program knows come first. */
async function llenarCatalogo() {
  const { vehiculos } = obtenerRefacciones()
  // Without this wait, a list still loading would look empty and get the suggestions on top of
  // what it has.
  await vehiculos.carga
  // A single active vehicle is enough to leave the catalogue as it is.
  if (vehiculos.activos.length > 0) return
  // The lists of all segments go in as one array and one call, so the user reads one total. A
  // count of 0 shows no notice.
  const cuantos = await agregarDePrelista(OPCIONES_SEGMENTO.flatMap(({ valor }) => prelistaDe(valor)))
  if (cuantos > 0) avisarHecho(`Se cargaron ${cuantos} vehículos sugeridos MX`, 'Catálogo vehicular')
}

interface PropsDialogo {
  posicion: string
  /**
   * The links that the form had when the dialog was opened; the check for repeated ones compares
   * with these.
   */
  ya: readonly VehiculoFicha[]
  cerrar: (vehiculo?: VehiculoFicha) => void
}

const DialogoAplicacionVehiculo = observer(({ posicion, ya, cerrar }: PropsDialogo) => {
  const { activos } = obtenerRefacciones().vehiculos
  // The initializer runs once per opening: a new render keeps what was typed, and `posicion` is
  // only the starting value.
  const [de] = useState(
    () =>
      new Formulario(
        { idVehiculo: '', posicion, notas: '' },
        {
          // Vehicle and position together must be unique: the same vehicle may stand once as
          // `delantera` and once as `trasera`, but not twice as `delantera`, even with other
          // notes. The list below builds its React keys from the same pair.
          revisar: ({ idVehiculo, posicion }) =>
            !idVehiculo
              ? { campo: 'idVehiculo', mensaje: 'Elige el vehículo' }
              : ya.some(otro => otro.idVehiculo === idVehiculo && otro.posicion === posicion)
                ? { campo: 'idVehiculo', mensaje: 'Ya está en la lista con esa posición' }
                : undefined,
          // Stores nothing: the link is just the typed values with the notes trimmed, and the
          // sheet's form takes it from there.
          guardar: async datos => ({ ...datos, notas: datos.notas.trim() }),
        },
      ),
  )
  return (
    <DialogoFormulario
      de={de}
      titulo="Vincular vehículo compatible"
      icono="directions_car_outlined"
      ancho={440}
      etiqueta="Vincular"
      cerrar={cerrar}
    >
      <MarcoDeCampo de={de} campo="idVehiculo">
        {campo => (
          <Desplegable
            {...campo}
            etiqueta="Vehículo / equipo"
            pista="Marca, modelo o motor"
            requerido
            opciones={activos.map(vehiculo => ({
              valor: vehiculo.idUuid,
              etiqueta: etiquetaVehiculo(vehiculo),
              busqueda: textosVehiculo(vehiculo).join(' '),
            }))}
            alta={{
              etiqueta: 'Agregar vehículo',
              alPresionar: async buscado => {
                // Starts the new vehicle from what was typed in the search. If that dialog is
                // given up, the choice made before stays.
                const nuevo = await editarVehiculo(undefined, vehiculoEscrito(buscado))
                if (nuevo) de.cambiar('idVehiculo', nuevo.idUuid)
              },
            }}
          />
        )}
      </MarcoDeCampo>
      <MarcoDeCampo de={de} campo="posicion">
        {campo => <Desplegable {...campo} etiqueta="Posición en el vehículo" opciones={POSICIONES} />}
      </MarcoDeCampo>
      <Campo de={de} campo="notas" etiqueta="Notas" pista="Ej. Con ABS, estándar, 16 válvulas" maximo={120} />
    </DialogoFormulario>
  )
})

/** Which vehicles the part fits. */
export const VehiculosFicha = observer(({ de }: { de: Formulario<DatosFicha> }) => {
  const { vehiculos, posicionPieza } = de.datos
  // The link added last, compared by identity, so that only its own row is brought into view.
  const [recien, setRecien] = useState<VehiculoFicha>()
  const agregar = async () => {
    // Has to end before the dialog opens, which offers the vehicles active in the catalogue.
    await llenarCatalogo()
    const nuevo = await abrirDialogo<VehiculoFicha>(
      cerrar => <DialogoAplicacionVehiculo posicion={posicionPieza} ya={vehiculos} cerrar={cerrar} />,
      'vehiculo-de-pieza',
    )
    if (!nuevo) return
    setRecien(nuevo)
    // Reads the form again instead of using `vehiculos`, which was taken before the dialog was
    // awaited: a change made in between would be lost.
    de.cambiar('vehiculos', [...de.datos.vehiculos, nuevo])
  }
  return (
    <Marco>
      <div className="cabeza">
        <h3>Esta pieza sirve a ({vehiculos.length})</h3>
        <Boton
          variante="texto"
          icono="directions_car_outlined"
          etiqueta="Agregar vehículo"
          alPresionar={agregar}
        />
      </div>
      <ul>
        {vehiculos.map(aplicacion => {
          // A link holds only the id of the vehicle, so one gone from the catalogue still gets a
          // row, with a substitute name, and can be removed.
          const vehiculo = obtenerRefacciones().vehiculos.porUuid(aplicacion.idVehiculo)
          const nombre = vehiculo ? etiquetaVehiculo(vehiculo) : 'Vehículo que ya no está en el catálogo'
          return (
            <li
              key={`${aplicacion.idVehiculo} ${aplicacion.posicion}`}
              ref={aplicacion === recien ? traerAVista : undefined}
            >
              <div>
                {nombre}
                <small>{textoAplicacion(aplicacion)}</small>
              </div>
              <BotonIcono
                icono="close"
                etiqueta={`Quitar ${nombre}`}
                tamano={18}
                alPresionar={() =>
                  de.cambiar(
                    'vehiculos',
                    vehiculos.filter(otra => otra !== aplicacion),
                  )
                }
              />
            </li>
          )
        })}
      </ul>
    </Marco>
  )
})
