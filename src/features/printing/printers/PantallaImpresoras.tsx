import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { ControladorImpresoras } from './ControladorImpresoras'
import { Nota } from './FilaAjuste'
import { SeccionCola } from './SeccionCola'
import { SeccionPapel } from './SeccionPapel'

const TIPOS = [
  { valor: 'RED', etiqueta: 'Red', icono: 'lan_outlined' },
  { valor: 'SISTEMA', etiqueta: 'Sistema', icono: 'print_outlined' },
] as const
const PREGUNTAR = ''

type Props = { controlador: ControladorImpresoras }

const Destino = observer(({ controlador }: Props) => {
  const { ajustes, cambiar } = controlador
  return (
    <Seccion
      titulo="Destino"
      icono="alt_route_rounded"
      subtitulo="Canal de salida para tickets de venta y corte."
    >
      <SelectorSegmentos
        etiqueta="Destino"
        valor={ajustes.impresoraTipo}
        opciones={TIPOS}
        alCambiar={impresoraTipo => cambiar({ impresoraTipo })}
      />
      {ajustes.impresoraTipo === 'BLUETOOTH' && (
        <Nota>
          Aún no eliges impresora: los tickets se ven en pantalla. Una Bluetooth o USB se instala primero en
          este equipo; después aparece en "Sistema".
        </Nota>
      )}
      <Interruptor
        etiqueta="Imprimir el ticket de cada venta"
        detalle="Apagado, la venta se cobra igual y su ticket se puede abrir en PDF."
        valor={!ajustes.deshabilitarImpresion}
        alCambiar={imprimir => cambiar({ deshabilitarImpresion: !imprimir })}
      />
    </Seccion>
  )
})

const Red = observer(({ controlador }: Props) => (
  <Seccion titulo="Impresora de red" icono="lan_outlined" subtitulo="IP y puerto ESC/POS en la red local.">
    <div style={{ display: 'grid', gridTemplateColumns: '3fr 1fr', gap: 12 }}>
      <CampoTexto
        etiqueta="IP"
        pista="192.168.1.50"
        valor={controlador.textoIp}
        alCambiar={controlador.escribirIp}
        error={controlador.errorIp}
        alEnviar={controlador.confirmarRed}
        alSalir={texto => texto.trim() && controlador.confirmarRed()}
        sinCorreccion
      />
      <CampoTexto
        etiqueta="Puerto"
        tipo="cifras"
        valor={controlador.textoPuerto}
        alCambiar={controlador.escribirPuerto}
        alEnviar={controlador.confirmarRed}
        alSalir={() => controlador.textoIp.trim() && controlador.confirmarRed()}
      />
    </div>
    <Nota>Epson TM y la mayoría de térmicas de red usan el puerto 9100.</Nota>
    <Boton etiqueta="Probar conexión" icono="wifi_find_rounded" alPresionar={controlador.probarConexion} />
  </Seccion>
))

const Sistema = observer(({ controlador }: Props) => {
  const { ajustes, cambiar, instaladas } = controlador
  const elegida = ajustes.impresoraSistemaTicketNombre
  const nombres = new Set([...instaladas.map(impresora => impresora.nombre), elegida].filter(Boolean))
  return (
    <Seccion
      titulo="Impresora del sistema"
      icono="print_outlined"
      subtitulo="Usa las impresoras instaladas en este equipo."
    >
      <Desplegable
        etiqueta="Impresora de tickets"
        valor={elegida}
        opciones={[
          { valor: PREGUNTAR, etiqueta: 'Preguntar cada vez', detalle: 'Con el diálogo del sistema' },
          ...[...nombres].map(valor => ({
            valor,
            etiqueta: valor,
            detalle: instaladas.some(i => i.nombre === valor)
              ? 'Imprime sin preguntar'
              : 'Ya no está instalada',
          })),
        ]}
        alCambiar={impresoraSistemaTicketNombre => cambiar({ impresoraSistemaTicketNombre })}
      />
      {instaladas.length === 0 && (
        <Nota>No hay impresoras instaladas en este equipo. Instálala primero en el sistema.</Nota>
      )}
      {elegida && (
        <Interruptor
          etiqueta="Es una impresora térmica de tickets"
          detalle="Recibe el ticket en su propio lenguaje (ESC/POS): imprime más rápido, corta el papel y abre el cajón."
          valor={ajustes.impresoraWindowsDirecto}
          alCambiar={impresoraWindowsDirecto => cambiar({ impresoraWindowsDirecto })}
        />
      )}
    </Seccion>
  )
})

const Cajon = observer(({ controlador }: Props) => (
  <Seccion
    titulo="Cajón de dinero"
    icono="point_of_sale_rounded"
    subtitulo="Apertura automática al cobrar en contado."
  >
    <Interruptor
      etiqueta="Abrir cajón al cobrar"
      detalle="Se abre al cerrar una venta de contado. A crédito no se abre."
      valor={controlador.ajustes.impresoraAbrirCajon}
      alCambiar={impresoraAbrirCajon => controlador.cambiar({ impresoraAbrirCajon })}
    />
    <Boton etiqueta="Probar cajón" icono="lock_open_rounded" alPresionar={controlador.probarCajon} />
  </Seccion>
))

/** Where tickets go, and how they look there. */
export default observer(function PantallaImpresoras() {
  const controlador = useControlador('ControladorImpresoras', () => new ControladorImpresoras())
  const { impresoraTipo, impresoraAbrirCajon } = controlador.ajustes
  const conImpresora = impresoraTipo !== 'BLUETOOTH'
  const conCola = conImpresora && controlador.hablaEscPos
  return (
    <PaginaColumnas
      titulo="Impresoras"
      peso1={11}
      peso2={10}
      columna1={
        <>
          <Destino controlador={controlador} />
          {impresoraTipo === 'RED' && <Red controlador={controlador} />}
          {impresoraTipo === 'SISTEMA' && <Sistema controlador={controlador} />}
          {/* Left on by another printer it can still be switched off. */}
          {(conCola || impresoraAbrirCajon) && <Cajon controlador={controlador} />}
          {conCola && <SeccionCola />}
        </>
      }
      columna2={conImpresora && <SeccionPapel controlador={controlador} />}
    />
  )
})
