/*
 * Draws the settings card of one AI engine: a handle with its place, an on/off switch, its key,
 * its model and a button that tries it. Two sources meet here: `motor`, which the controller looks
 * up for the engine, and `editado`, which holds the user's edits. The card keeps no state of its
 * own. Each field passes a partial change to the controller's `cambiar`, and `observer` draws the
 * card again when the observable data that it read changes.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { porTema } from '#ui/porTema'
import { fechaDiaMes, formatearHora } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { nombreProveedor, type ProveedorIa } from './ConfiguracionIa'
import type { ControladorConfigIa, MotorEditado } from './ControladorConfigIa'
import type { ResultadoPruebaIa } from './ServicioConfigIa'

/**
 * `data-destino` outlines the card and `data-en-mano` lifts it above its neighbours. The automatic
 * margin on the last child of `.pie` keeps the button that tries the engine at the far edge,
 * whether or not a result or the delete button stands before it.
 */
const Tarjeta = styled('li')(
  porTema(({ palette }) => ({
    display: 'grid',
    gap: 10,
    padding: 12,
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 12,
    background: palette.background.paper,
    '&[data-destino]': { outline: `2px solid ${palette.marca.acento}` },
    '&[data-en-mano]': { position: 'relative', zIndex: 1, opacity: 0.9, boxShadow: '0 8px 24px #0003' },
    '& .cabeza': { display: 'flex', alignItems: 'center', gap: 8 },
    '& .asa': {
      display: 'flex',
      alignItems: 'center',
      flex: 1,
      gap: 8,
      minHeight: 40,
      padding: '0 4px',
      borderRadius: 8,
      fontWeight: 700,
      textAlign: 'start',
      cursor: 'grab',
      '&:focus-visible': { outline: `2px solid ${palette.marca.acento}` },
    },
    '& .campos': { display: 'grid', gap: 10 },
    '& .pie': { display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
    '& .pie > :last-child': { marginLeft: 'auto' },
    '& small': { fontSize: 13, color: palette.text.secondary },
    '& .mal': { color: palette.error.main },
    '& .bien': { color: palette.success.main },
  })),
)

/**
 * Typed by plain string, so an origin that isn't listed gives undefined, which `Llave` replaces
 * with an empty text.
 */
const ORIGENES: Readonly<Record<string, string>> = {
  bd: 'tuya (guardada en la nube)',
  env: 'de Tiendora (plataforma)',
}

/**
 * The order of the cases matters: a key that can't be deciphered is told first, even if
 * `tieneLlave` is true. With origin 'bd' and mask '••••9876' the text reads "Llave tuya (guardada
 * en la nube): ••••9876".
 */
const Llave = ({ tieneLlave, origenLlave, llaveEnmascarada, llaveIlegible }: ProveedorIa) =>
  llaveIlegible ? (
    <small className="mal">
      La llave guardada no se puede descifrar (¿cambió CONFIG_CIFRADO_KEY?). Captúrala de nuevo.
    </small>
  ) : tieneLlave ? (
    <small>{`Llave ${ORIGENES[origenLlave] ?? ''}: ${llaveEnmascarada}`}</small>
  ) : (
    <small className="mal">Sin llave: este motor se salta.</small>
  )

function Prueba({ resultado, motor }: { resultado?: ResultadoPruebaIa; motor: ProveedorIa }) {
  // A result handed in by the controller goes before the last test that came with the engine's
  // data.
  if (resultado)
    return (
      <small role="status" className={resultado.ok ? 'bien' : 'mal'}>
        {resultado.ok ? 'Prueba OK' : resultado.mensaje}
      </small>
    )
  const { ultimaPrueba, mensajePrueba, fechaPrueba } = motor
  // An engine without a recorded test shows nothing at all.
  if (!ultimaPrueba) return null
  // The date is optional, and its leading blank belongs to it, so that no gap is left when it is
  // missing.
  const dia = fechaPrueba ? ` (${fechaDiaMes(fechaPrueba)} ${formatearHora(fechaPrueba)})` : ''
  // Any state but 'ok' shows its message, or the bare state if the message is empty.
  return (
    <small>{`Última prueba: ${ultimaPrueba === 'ok' ? 'OK' : mensajePrueba || ultimaPrueba}${dia}`}</small>
  )
}

/** Only models that were tried; one that no longer is one stays until another is chosen. */
function Modelo({
  motor,
  editado,
  alCambiar,
}: {
  motor: ProveedorIa
  editado: MotorEditado
  alCambiar: (modelo: string) => void
}) {
  const { modelosSugeridos } = motor
  const { modelo } = editado
  // Undefined both when no model is chosen and when the chosen one is no longer suggested; the two
  // cases part below.
  const elegido = modelosSugeridos.find(({ id }) => id === modelo)
  const opciones = modelosSugeridos.map(({ id, etiqueta, recomendado }) => ({
    valor: id,
    etiqueta: `${etiqueta}${recomendado ? ' ★' : ''}`,
  }))
  // Gives the chosen model an entry of its own, so that the list can still show it. With
  // suggestions x and y and the model z, the options are x, y and "z (actual)".
  if (modelo && !elegido) opciones.push({ valor: modelo, etiqueta: `${modelo} (actual)` })
  // Comes after the push above: an engine without suggestions but with a model still gets the
  // list, and only one with neither gets the read-only field.
  if (!opciones.length)
    return <CampoTexto etiqueta="Modelo asignado por Tiendora" valor="Automático (recomendado)" soloLectura />
  // From the most specific help to the most general; `||` also passes over empty texts.
  const ayuda =
    elegido?.ayuda || motor.ayuda || 'Solo se permiten modelos verificados por Tiendora para lectura segura.'
  // The approximate quota follows the help, that of the model before that of the engine. The
  // filter drops a missing one, so that no "undefined" is shown.
  return (
    <Desplegable
      etiqueta="Modelo verificado"
      valor={modelo}
      opciones={opciones}
      alCambiar={alCambiar}
      ayuda={[ayuda, elegido?.cuotaAprox || motor.cuotaAprox].filter(Boolean).join(' ')}
    />
  )
}

/** One engine: dragged, or moved by Shift and an arrow, it is asked earlier or later. */
export const TarjetaProveedorIa = observer(
  ({ ia, editado, lugar }: { ia: ControladorConfigIa; editado: MotorEditado; lugar: number }) => {
    // Without data for this engine there is nothing to draw, and the lines below rely on `motor`
    // being there.
    const motor = ia.datosDe(editado)
    if (!motor) return null
    const nombre = nombreProveedor(editado.proveedor)
    // A typed key and the wish to delete the stored one exclude each other: the delete button
    // empties `llave` whichever way it is switched, and while `borrarLlave` is set the key field
    // and the test are disabled.
    const { llave, borrarLlave, activo } = editado
    const cambiar = (cambios: Partial<MotorEditado>) => ia.cambiar(editado, cambios)
    // `lugar` counts from 0 and stands so in `data-lugar`; people read it plus one. Deleting is
    // offered only for a key of origin 'bd'. Trying needs a stored key or a typed one that is more
    // than blanks.
    return (
      <Tarjeta data-lugar={lugar}>
        <div className="cabeza">
          <button
            type="button"
            className="asa"
            aria-label={`${lugar + 1}. ${nombre}. Mover con Mayús y flechas`}
          >
            <Icono nombre="drag_indicator_rounded" tamano={18} />
            {lugar + 1}. {nombre}
          </button>
          <span data-quieto>
            <Interruptor
              solo
              etiqueta={`Usar ${nombre}`}
              valor={activo}
              alCambiar={valor => cambiar({ activo: valor })}
            />
          </span>
        </div>
        <div className="campos" data-quieto>
          <Llave {...motor} />
          <CampoTexto
            tipo="secreto"
            etiqueta={motor.tieneLlave ? 'Nueva llave (vacío = conservar)' : 'Clave del proveedor'}
            valor={llave}
            alCambiar={escrita => cambiar({ llave: escrita })}
            deshabilitado={borrarLlave}
            autocompletar="new-password"
            sinCorreccion
          />
          <Modelo motor={motor} editado={editado} alCambiar={modelo => cambiar({ modelo })} />
          <div className="pie">
            <Prueba resultado={ia.resultadoDe(editado)} motor={motor} />
            {motor.origenLlave === 'bd' && (
              <Boton
                variante="texto"
                icono={borrarLlave ? 'undo' : 'key_off'}
                etiqueta={borrarLlave ? 'No borrar' : 'Borrar llave al guardar'}
                alPresionar={() => cambiar({ borrarLlave: !borrarLlave, llave: '' })}
              />
            )}
            <Boton
              icono="network_check"
              etiqueta="Probar"
              deshabilitado={borrarLlave || (!motor.tieneLlave && !llave.trim())}
              alPresionar={() => ia.probar(editado)}
            />
          </div>
        </div>
      </Tarjeta>
    )
  },
)
