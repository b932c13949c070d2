import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { AjustadorValor } from '#ui/fields/AjustadorValor'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { FilaLista } from '#ui/lists/FilaLista'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { LIMITES_ETIQUETA, medidasEtiqueta, PERSONALIZADO, TAMANOS } from '../labels/ConfigEtiquetas'
import { ETIQUETA_PRUEBA } from '../labels/EtiquetaParaImprimir'
import { MuestraPdf } from '../labels/MuestraPdf'
import { documentoPdfEtiquetas } from '../labels/pdfEtiquetas'
import { partirDireccion } from '../puertosImpresora'
import { CamposTamano } from './CamposTamano'
import { ControladorImpresoraEtiquetas } from './ControladorImpresoraEtiquetas'
import { ElegirInstalada } from './ElegirInstalada'
import { FilaAjuste, Nota } from './FilaAjuste'
import { ListaPuertos } from './ListaPuertos'
import { SeccionCola } from './SeccionCola'
import { tiposPosibles } from './tiposPosibles'
import { VelocidadPuerto } from './VelocidadPuerto'

const TIPOS = [
  { valor: 'BLUETOOTH', etiqueta: 'Bluetooth', icono: 'bluetooth' },
  { valor: 'RED', etiqueta: 'Red', icono: 'lan_outlined' },
  { valor: 'SISTEMA', etiqueta: 'PDF', icono: 'picture_as_pdf_outlined' },
] as const
const NIVELES = (['L', 'M', 'Q', 'H'] as const).map(valor => ({ valor, etiqueta: valor }))

type Props = { controlador: ControladorImpresoraEtiquetas }

const Red = observer(({ controlador }: Props) => (
  <>
    <div style={{ display: 'grid', gridTemplateColumns: '3fr 1fr', gap: 12 }}>
      <CampoTexto
        etiqueta="IP"
        pista="192.168.1.60"
        valor={controlador.textoIp}
        alCambiar={texto => controlador.escribir('textoIp', texto)}
        error={controlador.errorIp}
        alEnviar={controlador.confirmarRed}
        alSalir={texto => texto.trim() && controlador.confirmarRed()}
        sinCorreccion
      />
      <CampoTexto
        etiqueta="Puerto"
        tipo="cifras"
        valor={controlador.textoPuerto}
        alCambiar={texto => controlador.escribir('textoPuerto', texto)}
        alEnviar={controlador.confirmarRed}
        alSalir={() => controlador.textoIp.trim() && controlador.confirmarRed()}
      />
    </div>
    <Nota>Impresoras TSPL (RT-420BE, TSC, Xprinter de etiquetas) usan el puerto 9100.</Nota>
    <Boton etiqueta="Probar conexión" icono="wifi_find_rounded" alPresionar={controlador.probarConexion} />
  </>
))

const Bluetooth = observer(({ controlador }: Props) => {
  const { nombreBluetooth, direccionBluetooth } = controlador.config
  const direccion = direccionBluetooth.trim()
  const { puerto } = partirDireccion(direccion)
  const nombre = nombreBluetooth.trim() || puerto
  return (
    <>
      <FilaLista
        completa
        icono="label_outlined"
        titulo={direccion ? nombre : 'Sin impresora de etiquetas'}
        datos={[direccion ? nombre !== puerto && puerto : 'Búscala aquí y presiona "Usar".']}
      />
      <VelocidadPuerto
        direccion={direccion}
        alCambiar={direccionBluetooth => controlador.cambiar({ direccionBluetooth })}
      />
      <ListaPuertos puertos={controlador.puertos} usar={controlador.usar} />
      <Nota>
        Si es otra impresora distinta a la de tickets, la app se conecta a ella para cada lote y luego la
        suelta.
      </Nota>
    </>
  )
})

const Tamano = observer(({ controlador }: Props) => {
  const { config, cambiar } = controlador
  const propio = !TAMANOS.some(({ claveTamano }) => claveTamano === config.claveTamano)
  return (
    <Seccion
      titulo="Tamaño de etiqueta"
      icono="aspect_ratio"
      subtitulo={`Actual: ${medidasEtiqueta(config)}`}
    >
      <div style={{ display: 'flex', flexWrap: 'wrap', gap: 8 }}>
        {TAMANOS.map(tamano => (
          <FichaFiltro
            key={tamano.claveTamano}
            etiqueta={medidasEtiqueta(tamano)}
            activo={config.claveTamano === tamano.claveTamano}
            alCambiar={() => cambiar(tamano)}
          />
        ))}
        <FichaFiltro
          etiqueta="Personalizado"
          activo={propio}
          alCambiar={() => cambiar({ claveTamano: PERSONALIZADO })}
        />
      </div>
      {propio && (
        <CamposTamano
          anchoMm={config.anchoMm}
          altoMm={config.altoMm}
          limites={LIMITES_ETIQUETA}
          alCambiar={cambiar}
        />
      )}
    </Seccion>
  )
})

const Contenido = observer(({ controlador }: Props) => {
  const { config, cabenBarras, cambiar } = controlador
  return (
    <Seccion
      titulo="Contenido"
      icono="qr_code_2"
      subtitulo="Siempre lleva nombre, clave y un QR que el lector entiende como ese artículo."
    >
      <MuestraPdf
        etiqueta="Etiqueta de muestra"
        dibujar={() => documentoPdfEtiquetas([ETIQUETA_PRUEBA], config)}
        version={JSON.stringify(config)}
      />
      <Interruptor
        etiqueta="Imprimir precio de venta"
        detalle="Lo que paga el cliente, con IVA."
        valor={config.incluirPrecio}
        alCambiar={incluirPrecio => cambiar({ incluirPrecio })}
      />
      <Interruptor
        etiqueta="Imprimir código de barras (Code 128)"
        detalle={
          cabenBarras
            ? 'Solo si el artículo tiene código de barras capturado'
            : `En ${medidasEtiqueta(config)} no cabe un código de 13 cifras: esas etiquetas salen sin él.`
        }
        valor={config.incluirCodigoBarras}
        alCambiar={incluirCodigoBarras => cambiar({ incluirCodigoBarras })}
      />
    </Seccion>
  )
})

interface PropsPaso extends Props {
  titulo: string
  campo: 'gapMm' | 'densidad' | 'velocidad' | 'celdaQr'
  minimo: number
  maximo: number
  paso?: number
}

const Paso = observer(({ controlador, titulo, campo, minimo, maximo, paso = 1 }: PropsPaso) => {
  const valor = controlador.config[campo]
  const mover = (cuanto: number) =>
    controlador.cambiar({ [campo]: Math.min(Math.max(valor + cuanto, minimo), maximo) })
  return (
    <FilaAjuste titulo={titulo}>
      <AjustadorValor
        etiqueta={titulo}
        valor={valor}
        alDisminuir={valor > minimo ? () => mover(-paso) : undefined}
        alAumentar={valor < maximo ? () => mover(paso) : undefined}
      />
    </FilaAjuste>
  )
})

const Ajustes = observer(({ controlador }: Props) => {
  const { config, cambiar } = controlador
  return (
    <Seccion titulo="Ajustes TSPL" icono="tune" subtitulo="El lenguaje de las impresoras de etiquetas.">
      <Paso
        controlador={controlador}
        titulo="Separación entre etiquetas (GAP, mm)"
        campo="gapMm"
        minimo={0}
        maximo={20}
        paso={0.5}
      />
      <Paso controlador={controlador} titulo="Densidad (oscuridad)" campo="densidad" minimo={0} maximo={15} />
      <Paso controlador={controlador} titulo="Velocidad" campo="velocidad" minimo={1} maximo={10} />
      <Paso controlador={controlador} titulo="Tamaño de celda QR" campo="celdaQr" minimo={1} maximo={10} />
      <FilaAjuste titulo="Corrección de error QR" detalle="Más alta se lee aunque la etiqueta se maltrate.">
        <SelectorSegmentos
          etiqueta="Corrección de error QR"
          valor={config.nivelEccQr}
          opciones={NIVELES}
          alCambiar={nivelEccQr => cambiar({ nivelEccQr })}
        />
      </FilaAjuste>
    </Seccion>
  )
})

/** Where labels go, and how they look. */
export const PanelEtiquetas = observer(() => {
  const controlador = useControlador(
    'ControladorImpresoraEtiquetas',
    () => new ControladorImpresoraEtiquetas(),
  )
  const { tipo } = controlador.config
  const conCola = tipo !== 'SISTEMA'
  return (
    <CuerpoColumnas
      columna1={
        <>
          <Seccion
            titulo="Destino de etiquetas"
            icono="label_outlined"
            subtitulo="Una impresora de etiquetas, o un PDF para cualquier otra."
          >
            <SelectorSegmentos
              etiqueta="Destino de etiquetas"
              valor={tipo}
              opciones={tiposPosibles(TIPOS)}
              alCambiar={elegido => controlador.cambiar({ tipo: elegido })}
            />
            {tipo === 'RED' && <Red controlador={controlador} />}
            {tipo === 'BLUETOOTH' && <Bluetooth controlador={controlador} />}
            {tipo === 'SISTEMA' && (
              <ElegirInstalada etiqueta="Impresora de etiquetas" ajuste="impresoraSistemaEtiquetaNombre" />
            )}
            <Boton
              variante="tonal"
              etiqueta="Imprimir etiqueta de prueba"
              icono="print_outlined"
              alPresionar={controlador.imprimirPrueba}
            />
          </Seccion>
          <Tamano controlador={controlador} />
          {conCola && <SeccionCola />}
        </>
      }
      columna2={
        <>
          <Contenido controlador={controlador} />
          {conCola && <Ajustes controlador={controlador} />}
        </>
      }
    />
  )
})
