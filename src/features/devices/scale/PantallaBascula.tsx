/*
 * Lets the user set up the scale of this device and try it before saving. One controller is made
 * for the page and handed to the sections, which read its form data and write back through
 * f.cambiar or the controller's own methods. Each section is an observer of its own, so a change
 * redraws those that read it. What the user has chosen so far decides which fields are shown,
 * while the live test reads from the scale service that the controller holds.
 */
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { EnFila, Par, ParConPuerto } from '#ui/fields/Par'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Campo } from '#ui/forms/Campo'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'
import { FilaLista } from '#ui/lists/FilaLista'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { Seccion } from '#ui/pages/Seccion'
import { tiposDisponibles } from './abrirBascula'
import { BAUDIOS, conBascula, type TipoConexionBascula } from './ConfigBascula'
import { ControladorConfigBascula } from './ControladorConfigBascula'
import { PanelLecturaBascula } from './PanelLecturaBascula'

/**
 * The Record type demands a label for each connection type, even for those that tiposDisponibles
 * leaves out: usb and bluetooth have their text here but aren't offered in the list.
 */
const TIPOS: Record<TipoConexionBascula, string> = {
  ninguna: 'Sin báscula',
  manual: 'Captura manual del peso',
  serial: 'Puerto COM (cable, USB-serial o Bluetooth)',
  usb: 'USB OTG',
  bluetooth: 'Bluetooth clásico',
  ble: 'Bluetooth LE',
  red: 'Red (IP)',
}
/**
 * The keys are the values that the settings hold, and they go on as they are to the serial port
 * when it is opened.
 */
const PARIDADES = { N: 'Ninguna', E: 'Par', O: 'Impar' }
/**
 * Without "as const" each valor would be a plain string, and the choice passed on to f.cambiar
 * would lose its exact type. The service sends questions for torrey and pedirPeso; with the other
 * two it only listens.
 */
const PROTOCOLOS = [
  { valor: 'continuo', etiqueta: 'Continuo' },
  { valor: 'torrey', etiqueta: 'Torrey' },
  { valor: 'rhino', etiqueta: 'Rhino' },
  { valor: 'pedirPeso', etiqueta: 'Pedir peso' },
] as const

type Props = { c: ControladorConfigBascula }

/**
 * Shows the fields of the chosen type and hides the others. Hiding is all that happens here: what
 * was typed for a network scale isn't cleared by this section when the user looks at the serial
 * one.
 */
const Conexion = observer(({ c }: Props) => {
  const { formulario: f, datos, hallados } = c
  // The stored type may be one that this device doesn't offer, such as "red" on a platform with
  // sinRedLocal. The list then shows "ninguna", because a value that is missing from its options
  // can't be shown; datos.tipo itself stays as it was until the user chooses.
  const tipos = tiposDisponibles()
  return (
    <Seccion titulo="Conexión" icono="cable_rounded" subtitulo="Por dónde llega el peso a este equipo.">
      <Desplegable
        etiqueta="Tipo de conexión"
        valor={tipos.includes(datos.tipo) ? datos.tipo : 'ninguna'}
        opciones={tipos.map(valor => ({ valor, etiqueta: TIPOS[valor] }))}
        alCambiar={c.elegirTipo}
      />
      {datos.tipo === 'ninguna' && 'Los artículos por kilo piden la cantidad con el teclado normal.'}
      {datos.tipo === 'manual' && 'Al vender por kilo se abre un teclado grande para escribir el peso.'}
      {datos.tipo === 'red' && (
        <ParConPuerto>
          <Campo de={f} campo="host" etiqueta="IP de la báscula" pista="192.168.1.50" sinCorreccion />
          <Campo de={f} campo="puerto_tcp" etiqueta="Puerto" tipo="cifras" />
        </ParConPuerto>
      )}
      {datos.tipo === 'serial' && (
        <>
          <div style={{ display: 'grid', gridTemplateColumns: '1fr auto', alignItems: 'end', gap: 8 }}>
            <Campo de={f} campo="puerto_serial" etiqueta="Puerto" pista="COM3" sinCorreccion maximo={64} />
            <Boton icono="search" etiqueta="Buscar" alPresionar={c.buscarBascula} />
          </div>
          {hallados.map(puerto => (
            <FilaLista
              key={puerto.id}
              icono="scale"
              titulo={puerto.nombre}
              final={<Boton etiqueta="Usar" alPresionar={() => c.usar(puerto)} />}
            />
          ))}
          <Par>
            <MarcoDeCampo de={f} campo="baudios">
              {campo => (
                <Desplegable
                  {...campo}
                  etiqueta="Baudios"
                  opciones={BAUDIOS.map(valor => ({ valor, etiqueta: String(valor) }))}
                />
              )}
            </MarcoDeCampo>
            <MarcoDeCampo de={f} campo="paridad">
              {campo => <Desplegable {...campo} etiqueta="Paridad" opciones={opcionesDe(PARIDADES)} />}
            </MarcoDeCampo>
          </Par>
          <SelectorSegmentos
            etiqueta="Bits de datos"
            valor={datos.bits_datos}
            opciones={[
              { valor: 8, etiqueta: '8 bits' },
              { valor: 7, etiqueta: '7 bits' },
            ]}
            alCambiar={bits => f.cambiar('bits_datos', bits)}
          />
        </>
      )}
      {datos.tipo === 'ble' && (
        <FilaLista
          icono="scale"
          titulo={datos.nombre_dispositivo || 'Sin dispositivo elegido'}
          final={<Boton icono="search" etiqueta="Buscar" alPresionar={c.buscarBascula} />}
        />
      )}
    </Seccion>
  )
})

/**
 * The command is asked for with pedirPeso alone, since torrey has its fixed letter P and the other
 * protocols send nothing. Escapes stay as typed text in the form and turn into bytes when the link
 * opens: W followed by \r becomes 87 and 13. The plain sentence between the fields explains the
 * choices to the user, so it has to change along with what the service does for each protocol.
 */
const Protocolo = observer(({ c: { formulario: f, datos } }: Props) => (
  <Seccion
    titulo="Cómo manda el peso"
    icono="settings_ethernet_rounded"
    subtitulo="Protocolo y comando de lectura."
  >
    <SelectorSegmentos
      etiqueta="Protocolo"
      valor={datos.protocolo}
      opciones={PROTOCOLOS}
      alCambiar={protocolo => f.cambiar('protocolo', protocolo)}
    />
    Continuo y Rhino mandan el peso solos. Torrey responde a la letra P. "Pedir peso" manda tu comando.
    {datos.protocolo === 'pedirPeso' && (
      <Campo de={f} campo="comando" etiqueta="Comando (\r, \n, \x05)" maximo={20} sinCorreccion />
    )}
  </Seccion>
))

/**
 * A test code gets in by two ways, the keyboard and the scanner, and both end in c.escribirCodigo,
 * so they are judged alike. The verdict comes back as c.resultadoEtiqueta and stands as help under
 * the field.
 */
const Etiqueta = observer(({ c }: Props) => {
  const { formulario: f, datos } = c
  // Empty while datos.activa is off, because the field isn't drawn then; that is why each use of
  // it has a question mark.
  const codigo = useRef<HTMLInputElement>(null)
  // The handler follows the same switch that draws the test field, so a scan is taken here only
  // while there is a field to show it in.
  useAtajos(10, [], {
    activo: datos.activa,
    alEscanear: async leido => {
      // The code goes into the controller first, but the input shows it only after React has drawn
      // again. The timeout without a delay lets that happen; focusing at once would find the old
      // text still there.
      c.escribirCodigo(leido)
      // Marked once it stands there: the next one takes its place.
      await new Promise(dibujado => setTimeout(dibujado))
      // The section may have been switched off during the wait, and the ref is empty then.
      codigo.current?.focus()
    },
  })
  // The inner fields exist only with the switch on. Submitting the test field selects its whole
  // text, so that the next code typed replaces the last one instead of being added to it. The PLU
  // digits are the numbers 5 and 4, not texts, and reach the form as such.
  return (
    <Seccion
      titulo="Etiqueta de báscula (EAN-13)"
      icono="qr_code_2"
      subtitulo="Prefijos, PLU y prueba rápida de lectura."
    >
      <Interruptor
        etiqueta="Leer etiquetas de báscula al escanear"
        detalle="Códigos que empiezan con 20 a 29 traen el PLU y el peso o el importe."
        valor={datos.activa}
        alCambiar={activa => f.cambiar('activa', activa)}
      />
      {datos.activa && (
        <>
          <Campo de={f} campo="prefijos" etiqueta="Prefijos (separados por coma)" sinCorreccion />
          <SelectorSegmentos
            etiqueta="Qué trae la etiqueta"
            valor={datos.modo}
            opciones={[
              { valor: 'peso', etiqueta: 'Trae peso' },
              { valor: 'precio', etiqueta: 'Trae importe' },
            ]}
            alCambiar={modo => f.cambiar('modo', modo)}
          />
          <SelectorSegmentos
            etiqueta="Cifras del PLU"
            valor={datos.digitosPlu}
            opciones={[
              { valor: 5, etiqueta: 'PLU 5' },
              { valor: 4, etiqueta: 'PLU 4' },
            ]}
            alCambiar={cifras => f.cambiar('digitosPlu', cifras)}
          />
          <div data-enter-propio>
            <CampoTexto
              etiqueta="Probar un código"
              nombre="Código de la báscula"
              tipo="codigo"
              valor={c.codigoPrueba}
              alCambiar={c.escribirCodigo}
              alEnviar={() => codigo.current?.select()}
              deNuevo
              ayuda={c.resultadoEtiqueta}
              refCampo={codigo}
            />
          </div>
        </>
      )}
    </Seccion>
  )
})

/**
 * Works on the live service, not on the form: the panel, the tara and the buttons show what the
 * scale says at this moment.
 */
const Prueba = observer(({ c }: Props) => {
  // One button starts and stops the test. While a test runs it stays enabled whatever type is
  // chosen meanwhile, or the user couldn't stop it; otherwise it needs settings that conBascula
  // accepts.
  const { servicio, probando } = c
  // Any reading enables "Tarar", but the tarar() of the service is stricter: it takes a settled
  // weight above 0 and up to 100 kg, and answers false to the rest. "Quitar tara" goes straight to
  // the service, whose methods are bound and can be passed on like this.
  return (
    <Seccion titulo="Prueba en vivo" icono="scale" subtitulo="Verifica la lectura estable y la tara actual.">
      <PanelLecturaBascula servicio={servicio} />
      <EnFila>
        <Boton
          icono={probando ? 'stop_rounded' : 'play_arrow_rounded'}
          etiqueta={probando ? 'Detener' : 'Probar conexión'}
          alPresionar={c.probar}
          deshabilitado={!probando && !conBascula(c.datos)}
        />
        <Boton etiqueta="Tarar" alPresionar={c.tarar} deshabilitado={!servicio.lectura} />
        {servicio.tara > 0 && <Boton etiqueta="Quitar tara" alPresionar={servicio.quitarTara} />}
      </EnFila>
    </Seccion>
  )
})

/**
 * The name is both the React key of a row and what quitarEnvase gets to know which one to remove,
 * so two containers must not share a name. The draft of a new one lives in the controller as
 * envase and kilosEnvase; Enter in either field and the button below all call the same
 * agregarEnvase. Kilos are shown to the gram: 0.35 reads 0.350 kg.
 */
const Envases = observer(({ c }: Props) => (
  <Seccion
    titulo="Taras de envases"
    icono="inventory_2_outlined"
    subtitulo="Descuenta el peso de cajas, cubetas o charolas con un toque."
  >
    {c.datos.taras.length === 0 &&
      'Agrega tus envases (caja de plástico, cubeta, rejilla) para restarlos con un botón al vender.'}
    {c.datos.taras.map(({ nombre, kilos }) => (
      <FilaLista
        key={nombre}
        titulo={nombre}
        cifra={`${kilos.toFixed(3)} kg`}
        botones={[{ icono: 'delete_outline', etiqueta: 'Quitar', alPresionar: () => c.quitarEnvase(nombre) }]}
        botonesFijos
      />
    ))}
    <div data-enter-propio data-renglon style={{ display: 'grid', gridTemplateColumns: '3fr 2fr', gap: 12 }}>
      <CampoTexto
        etiqueta="Envase"
        valor={c.envase}
        alCambiar={c.escribirEnvase}
        maximo={30}
        alEnviar={c.agregarEnvase}
      />
      <CampoTexto
        etiqueta="Kilos"
        tipo="decimal"
        valor={c.kilosEnvase}
        alCambiar={c.escribirKilos}
        alEnviar={c.agregarEnvase}
        final={
          <BotonIcono icono="scale" etiqueta="Tomar de la báscula" tamano={20} alPresionar={c.pesarEnvase} />
        }
      />
    </div>
    <Boton icono="add" etiqueta="Agregar envase" alPresionar={c.agregarEnvase} />
  </Seccion>
))

/** The scale of this device: how it is connected, a live test, containers and its own barcodes. */
export default observer(function PantallaBascula() {
  // The sections must share this one controller: with one each, the test would not know the
  // settings that are being edited in the other column.
  const c = useControlador('ControladorConfigBascula', () => new ControladorConfigBascula())
  // Whether the protocol section is there depends on the data being edited, not on what is stored,
  // so it comes and goes as the user changes the type, before anything is saved. The test, the
  // containers and the labels stay in place even without a scale.
  return (
    <PaginaFormulario
      de={c.formulario}
      titulo="Báscula"
      icono="scale"
      etiqueta="Guardar en este equipo"
      rutaAlterna="/configuracion"
      alGuardar={() => avisarHecho('Configuración guardada en este equipo.', 'Báscula')}
      columna1={
        <>
          <Conexion c={c} />
          {conBascula(c.datos) && <Protocolo c={c} />}
        </>
      }
      columna2={
        <>
          <Prueba c={c} />
          <Envases c={c} />
          <Etiqueta c={c} />
        </>
      }
    />
  )
})
