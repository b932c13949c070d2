import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { useControlador } from '#nav/routes/pagina'
import { AjustadorValor } from '#ui/campos/AjustadorValor'
import { Boton } from '#ui/campos/Boton'
import { CampoTexto } from '#ui/campos/CampoTexto'
import { Desplegable } from '#ui/campos/Desplegable'
import { Interruptor } from '#ui/campos/Interruptor'
import { SelectorSegmentos } from '#ui/campos/SelectorSegmentos'
import { PaginaColumnas } from '#ui/paginas/PaginaColumnas'
import { Seccion } from '#ui/paginas/Seccion'
import { autocorteEfectivo, FAMILIAS } from '../impresora'
import { ControladorImpresoras } from './ControladorImpresoras'
import { SeccionCola } from './SeccionCola'

const Nota = styled('p')(({ theme: { palette } }) => ({
  margin: 0,
  fontSize: 13,
  color: palette.text.secondary,
}))

const Fila = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: 12,
  flexWrap: 'wrap',
  '& > [role=radiogroup]': { minWidth: 150 },
  '& small': { display: 'block', fontSize: 12.5, color: palette.text.secondary },
}))

/** A setting whose control stands beside its name. */
const FilaAjuste = ({
  titulo,
  detalle,
  children,
}: {
  titulo: string
  detalle?: string
  children: ReactNode
}) => (
  <Fila>
    <span>
      {titulo}
      {detalle && <small>{detalle}</small>}
    </span>
    {children}
  </Fila>
)

const TIPOS = [
  { valor: 'RED', etiqueta: 'Red', icono: 'lan_outlined' },
  { valor: 'SISTEMA', etiqueta: 'Sistema', icono: 'print_outlined' },
  { valor: 'BLUETOOTH', etiqueta: 'Bluetooth', icono: 'bluetooth_rounded' },
] as const
const ANCHOS = [
  { valor: 58, etiqueta: '58' },
  { valor: 80, etiqueta: '80' },
] as const
const INTENSIDADES = [
  { valor: 0, etiqueta: 'Normal' },
  { valor: 1, etiqueta: 'Oscura' },
  { valor: 2, etiqueta: 'Máxima' },
] as const
const DENSIDADES = [
  { valor: 0, etiqueta: 'Normal' },
  { valor: 1, etiqueta: 'Alta' },
  { valor: 2, etiqueta: 'Máxima' },
] as const
const VELOCIDADES = [
  { valor: 0, etiqueta: 'Normal' },
  { valor: 1, etiqueta: 'Lenta' },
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
          Este equipo no puede usar impresoras Bluetooth. Conecta la tuya a la red, o instálala en el sistema
          y elígela en "Sistema".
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

const Cabeza = observer(({ controlador }: Props) => {
  const { ajustes, cambiar, probarModelos } = controlador
  const familia = ajustes.impresoraCabezaFamilia
  return (
    <>
      <Desplegable
        etiqueta="Modelo de impresora (avanzado)"
        valor={familia}
        opciones={FAMILIAS}
        alCambiar={impresoraCabezaFamilia => cambiar({ impresoraCabezaFamilia })}
        ayuda={
          'Si el ticket sale tenue, usa "Probar modelos": imprime una tira por modelo con su nombre. Elige el que salga más oscuro. Si arriba de una tira sale una letra o símbolo suelto (á, #, x), tu impresora no entiende ese modelo: no lo elijas.'
        }
      />
      {familia !== 'GENERAL' && (
        <FilaAjuste titulo="Densidad de la cabeza" detalle="Más calor = más oscuro.">
          <SelectorSegmentos
            etiqueta="Densidad de la cabeza"
            valor={ajustes.impresoraCabezaDensidad}
            opciones={DENSIDADES}
            alCambiar={impresoraCabezaDensidad => cambiar({ impresoraCabezaDensidad })}
          />
        </FilaAjuste>
      )}
      {(familia === 'EPSON' || familia === 'TERMICA') && (
        <FilaAjuste titulo="Velocidad" detalle="Lenta suele imprimir más parejo y oscuro.">
          <SelectorSegmentos
            etiqueta="Velocidad"
            valor={ajustes.impresoraCabezaVelocidad}
            opciones={VELOCIDADES}
            alCambiar={impresoraCabezaVelocidad => cambiar({ impresoraCabezaVelocidad })}
          />
        </FilaAjuste>
      )}
      <Boton etiqueta="Probar modelos" icono="view_agenda_outlined" alPresionar={probarModelos} />
    </>
  )
})

const Margen = observer(
  ({ controlador, lado }: Props & { lado: 'impresoraMargenIzqMm' | 'impresoraMargenDerMm' }) => {
    const { ajustes, cambiar } = controlador
    const titulo = lado === 'impresoraMargenIzqMm' ? 'Margen izquierdo' : 'Margen derecho'
    const mm = ajustes[lado]
    return (
      <FilaAjuste titulo={`${titulo} (mm)`}>
        <AjustadorValor
          etiqueta={titulo}
          valor={mm}
          alDisminuir={mm > 0 ? () => cambiar({ [lado]: mm - 0.5 }) : undefined}
          alAumentar={mm < 10 ? () => cambiar({ [lado]: mm + 0.5 }) : undefined}
        />
      </FilaAjuste>
    )
  },
)

const Papel = observer(({ controlador }: Props) => {
  const { ajustes, cambiar, caracteres, hablaEscPos, imprimirPrueba } = controlador
  return (
    <Seccion
      titulo="Papel"
      icono="straighten_rounded"
      subtitulo="Ancho de rollo, negritas, márgenes y prueba."
      accesorio={
        <Boton
          variante="tonal"
          etiqueta="Imprimir prueba"
          icono="print_outlined"
          alPresionar={imprimirPrueba}
        />
      }
    >
      <FilaAjuste titulo="Ancho de papel" detalle={`58 mm o 80 mm · ${caracteres} caracteres`}>
        <SelectorSegmentos
          etiqueta="Ancho de papel"
          valor={ajustes.impresoraAnchoMm}
          opciones={ANCHOS}
          alCambiar={impresoraAnchoMm => cambiar({ impresoraAnchoMm })}
        />
      </FilaAjuste>
      <Interruptor
        etiqueta="Letra en negritas"
        detalle="Recomendado: el ticket se lee bien en cualquier impresora térmica sin ajustarla."
        valor={ajustes.impresoraTicketNegritas}
        alCambiar={impresoraTicketNegritas => cambiar({ impresoraTicketNegritas })}
      />
      {hablaEscPos && (
        <>
          <Interruptor
            etiqueta="Autocorte al terminar"
            detalle="Corta el papel al final de cada ticket."
            valor={autocorteEfectivo(ajustes)}
            alCambiar={impresoraAutocorte => cambiar({ impresoraAutocorte })}
          />
          <Margen controlador={controlador} lado="impresoraMargenIzqMm" />
          <Margen controlador={controlador} lado="impresoraMargenDerMm" />
          <Nota>Súbelo si tu impresora corta texto en la orilla. El ticket se reduce para caber.</Nota>
          <FilaAjuste titulo="Intensidad" detalle="Sube si letras finas o acentos salen claros o punteados.">
            <SelectorSegmentos
              etiqueta="Intensidad"
              valor={ajustes.impresoraIntensidad}
              opciones={INTENSIDADES}
              alCambiar={impresoraIntensidad => cambiar({ impresoraIntensidad })}
            />
          </FilaAjuste>
          <Interruptor
            etiqueta="Reforzar letra chica"
            detalle="Engruesa un punto cada trazo: sellos SAT, cadena y letra fina se marcan aunque la cabeza caliente poco."
            valor={ajustes.impresoraEngrosar}
            alCambiar={impresoraEngrosar => cambiar({ impresoraEngrosar })}
          />
          <Cabeza controlador={controlador} />
        </>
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
      columna2={conImpresora && <Papel controlador={controlador} />}
    />
  )
})
