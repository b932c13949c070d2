/*
 * Lays out the printer tab: finding and connecting the printer on one side, the roll and the print
 * settings on the other. Buttons call the small functions here, which pass the work to the service
 * and turn its outcome into notices. What is shown comes from the service's and the controller's
 * observable state, so a lost connection changes the section without anything being called here.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { ErrorSinEleccion } from '#platform/BluetoothLe'
import { plataforma } from '#platform/Plataforma'
import { avisarHecho, avisoError, mostrarAviso } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { AjustadorValor } from '#ui/fields/AjustadorValor'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { EnFila } from '#ui/fields/Par'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import type { ControladorRotulos } from '../ControladorRotulos'
import { textoMedida } from '../Rollo'
import { quedanEnRollo } from './leerChip'
import type { ImpresoraNiimbot, ServicioNiimbot } from './ServicioNiimbot'

const Renglon = styled('div')({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: 12,
})

const TITULO = { titulo: 'Niimbot' }

/**
 * Reports its own failures and doesn't throw them on, so a button can call it without a catch. No
 * printer means that the user went back, which needs no notice.
 */
async function conectar(niimbot: ServicioNiimbot, impresora: ImpresoraNiimbot | undefined) {
  if (!impresora) return
  try {
    // The connection also asks for battery, version and roll before it ends, so the notice appears
    // after those.
    await niimbot.conectar(impresora)
    avisarHecho(`Conectada a ${impresora.nombre}`)
  } catch (error) {
    // The browser has forgotten it: the user points at it once more.
    if (error instanceof ErrorSinEleccion) return buscar(niimbot)
    await avisoError((error as Error).message, { ...TITULO, error })
  }
}

/**
 * Finding and connecting call one another: a forgotten printer leads back to the choice, and a
 * choice leads to a new attempt. The round ends with a connection, a reported failure or a user
 * who goes back.
 */
async function buscar(niimbot: ServicioNiimbot): Promise<void> {
  try {
    // Failures to connect are dealt with inside conectar, so the catch below is for the choosing.
    await conectar(niimbot, await niimbot.elegir())
  } catch (error) {
    await avisoError((error as Error).message, { ...TITULO, error })
  }
}

async function releer(niimbot: ServicioNiimbot) {
  await niimbot.actualizar()
  // A roll that can't be read leaves chip undefined and throws nothing, so that is what has to be
  // looked at.
  if (!niimbot.chip) mostrarAviso('Niimbot', 'No se detectó chip en el rollo. Elige la medida a mano.')
}

const Impresora = observer(({ de }: { de: ControladorRotulos }) => {
  const { niimbot } = de
  const { impresora, conectando, bateria, version, chip, ultima } = niimbot
  // Without Bluetooth LE none of the buttons could work, so the explanation takes their place.
  if (!plataforma().ble)
    return (
      <CajaAviso tono="aviso">
        Este equipo no tiene Bluetooth LE. Abre Tiendora en Chrome o Edge, en un equipo con Bluetooth.
      </CajaAviso>
    )
  const rollo = chip ? `${quedanEnRollo(chip)} de ${chip.total} etiquetas restantes` : 'Sin chip detectado'
  // Battery is compared with undefined because 0 % is a value to show. An unknown version is an
  // empty string and drops out: with a battery of 75 and no chip the line reads "Batería 75% · Sin
  // chip detectado".
  const estado = [bateria !== undefined && `Batería ${bateria}%`, version && `Firmware ${version}`, rollo]
  return (
    <Seccion
      titulo={impresora?.nombre ?? 'Ninguna impresora conectada'}
      icono={impresora ? 'print' : 'print_disabled'}
      subtitulo={
        impresora
          ? estado.filter(Boolean).join(' · ')
          : 'Enciéndela, acércala y búscala: aparece como D110, B1, B21 …'
      }
    >
      <EnFila>
        {!impresora && ultima && (
          <Boton
            variante="relleno"
            icono="bluetooth_connected"
            etiqueta={`Conectar ${ultima.nombre}`}
            ocupado={conectando}
            alPresionar={() => conectar(niimbot, ultima)}
          />
        )}
        <Boton
          variante={impresora || ultima ? 'tonal' : 'relleno'}
          icono="bluetooth_searching"
          etiqueta={impresora || ultima ? 'Buscar otra' : 'Buscar impresoras'}
          deshabilitado={conectando}
          alPresionar={() => buscar(niimbot)}
        />
        {impresora && (
          <>
            <Boton icono="refresh" etiqueta="Leer rollo" alPresionar={() => releer(niimbot)} />
            <Boton
              icono="print"
              etiqueta="Impresión de prueba"
              deshabilitado={de.ocupado}
              alPresionar={de.imprimirPrueba}
            />
            <Boton variante="texto" etiqueta="Desconectar" alPresionar={niimbot.desconectar} />
          </>
        )}
      </EnFila>
    </Seccion>
  )
})

/**
 * The settings can be changed without a printer connected. Their setters are handed over bare, so
 * they must not rely on being called on ajustes.
 */
const Ajustes = observer(({ de: { ajustes, rollo, cambiarRollo } }: { de: ControladorRotulos }) => {
  // Desfase moves in steps of 0.5 mm, which are 4 dots on the tape, between -10 and 10. At either
  // end the matching button gets no action: from 9.5 one step leads to 10, and there it stops.
  const { oscuridad, colaPrimero, desfase } = ajustes
  return (
    <>
      <Seccion
        titulo={rollo.medida.nombre}
        icono="straighten_rounded"
        subtitulo={`${textoMedida(rollo.medida)} · ${rollo.porque}`}
        accesorio={<Boton variante="tonal" etiqueta="Cambiar" alPresionar={cambiarRollo} />}
      />
      <Seccion titulo="Ajustes de impresión" icono="tune">
        <Renglon>
          Oscuridad
          <SelectorSegmentos
            etiqueta="Oscuridad"
            valor={oscuridad}
            opciones={[1, 2, 3].map(valor => ({ valor, etiqueta: String(valor) }))}
            alCambiar={ajustes.fijarOscuridad}
          />
        </Renglon>
        <Interruptor
          etiqueta="La cola sale primero"
          detalle="Actívalo si el texto se imprime sobre la cola en vez de la bandera."
          valor={colaPrimero}
          alCambiar={ajustes.fijarColaPrimero}
        />
        <Renglon>
          Ajuste fino (mm)
          <AjustadorValor
            etiqueta="Ajuste fino en milímetros"
            valor={desfase}
            alDisminuir={desfase > -10 ? () => ajustes.fijarDesfase(desfase - 0.5) : undefined}
            alAumentar={desfase < 10 ? () => ajustes.fijarDesfase(desfase + 0.5) : undefined}
          />
        </Renglon>
      </Seccion>
    </>
  )
})

/** Which printer, which roll, and how dark. */
export const PestanaImpresora = ({ de }: { de: ControladorRotulos }) => (
  <CuerpoColumnas columna1={<Impresora de={de} />} columna2={<Ajustes de={de} />} />
)
