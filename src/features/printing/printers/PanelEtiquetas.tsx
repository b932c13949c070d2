/*
 * Builds the label settings page from one ControladorImpresoraEtiquetas, whose config the sections
 * read and whose cambiar takes their edits as partial objects. The first column holds the
 * destination with the fields that belong to it, the label size and the print queue; the second
 * holds the sample with the content switches and the TSPL settings. The chosen tipo decides which
 * destination fields show, and SISTEMA hides both the queue and the TSPL settings. The components
 * are observers, so a change to the observable config redraws those that read it.
 */
import { observer } from 'mobx-react-lite'
import { useControlador } from '#nav/routes/pagina'
import { AjustadorValor } from '#ui/fields/AjustadorValor'
import { Boton } from '#ui/fields/Boton'
import { Interruptor } from '#ui/fields/Interruptor'
import { EnFila } from '#ui/fields/Par'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { CuerpoColumnas } from '#ui/pages/PaginaColumnas'
import { Seccion } from '#ui/pages/Seccion'
import { CamposTamano } from '../labels/CamposTamano'
import { LIMITES_ETIQUETA, medidasEtiqueta, PERSONALIZADO, TAMANOS } from '../labels/ConfigEtiquetas'
import { ETIQUETA_PRUEBA } from '../labels/EtiquetaParaImprimir'
import { MuestraPdf } from '../labels/MuestraPdf'
import { documentoPdfEtiquetas } from '../labels/pdfEtiquetas'
import { CamposRed } from './CamposRed'
import { ControladorImpresoraEtiquetas } from './ControladorImpresoraEtiquetas'
import { ElegirInstalada } from './ElegirInstalada'
import { ElegirPuerto } from './ElegirPuerto'
import { FilaAjuste, Nota } from './FilaAjuste'
import { SeccionCola } from './SeccionCola'
import { tiposPosibles } from './tiposPosibles'

/**
 * The as const keeps each level a literal type, so the selector hands cambiar one of the four
 * letters and not just a string.
 */
const NIVELES = (['L', 'M', 'Q', 'H'] as const).map(valor => ({ valor, etiqueta: valor }))

type Props = { controlador: ControladorImpresoraEtiquetas }

/**
 * Choosing a listed size passes the whole TAMANOS entry to cambiar, while choosing the custom chip
 * passes the key alone. The width and height are then edited in CamposTamano, which sends its
 * changes through the same cambiar.
 */
const Tamano = observer(({ controlador }: Props) => {
  const { config, cambiar } = controlador
  // Custom is worked out by exclusion: a key that matches no entry of TAMANOS counts as custom,
  // not just PERSONALIZADO. So a stored key that the list doesn't have still lights a chip and
  // shows the fields for its measures.
  const propio = !TAMANOS.some(({ claveTamano }) => claveTamano === config.claveTamano)
  return (
    <Seccion
      titulo="Tamaño de etiqueta"
      icono="aspect_ratio"
      subtitulo={`Actual: ${medidasEtiqueta(config)}`}
    >
      <EnFila>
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
      </EnFila>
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

/**
 * The sample is drawn from the same config that the switches below it change, using the test label
 * as its one article. Its version is the config as JSON, so a change to a serialised field gives a
 * different string, while equal settings give the same one even if the object is new.
 */
const Contenido = observer(({ controlador }: Props) => {
  // When the bars don't fit, the switch stays usable and keeps its stored value; only its detail
  // changes, to say that those labels come out without the code. The choice therefore still stands
  // when a larger size is picked.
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
  /**
   * These keys must name numeric settings, since Paso adds the step to the value and compares it
   * with the limits. A setting of another kind, such as nivelEccQr, needs its own control.
   */
  campo: 'gapMm' | 'densidad' | 'velocidad' | 'celdaQr'
  minimo: number
  maximo: number
  paso?: number
}

/**
 * One stepper for a numeric field of the config. At a limit the matching action is undefined
 * instead of a function that does nothing, so AjustadorValor is told that there is nowhere to go
 * in that direction.
 */
const Paso = observer(({ controlador, titulo, campo, minimo, maximo, paso = 1 }: PropsPaso) => {
  const valor = controlador.config[campo]
  // The sum is held between minimo and maximo, so a step that would overshoot lands on the limit.
  // With GAP at 19.8 and a step of 0.5, the sum 20.3 is stored as 20; at 0.3, a step down gives
  // -0.2 and is stored as 0. The computed key writes back the same field that was read.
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

/**
 * Only the gap moves by halves; the other steppers use the default step of 1. Each range is given
 * here at the call, so the limits of a setting are changed in this list and not in Paso.
 */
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
  // The controller is built inside a factory function, and the page shares that one instance among
  // its sections, so the size, the sample and the TSPL settings work on the same config.
  const controlador = useControlador(
    'ControladorImpresoraEtiquetas',
    () => new ControladorImpresoraEtiquetas(),
  )
  const { tipo, direccionBluetooth, nombreBluetooth } = controlador.config
  // The queue and the TSPL settings go together: both show for RED and BLUETOOTH, and neither for
  // SISTEMA, whose choice is labelled PDF on this page.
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
              opciones={tiposPosibles({ etiqueta: 'PDF', icono: 'picture_as_pdf_outlined' })}
              alCambiar={elegido => controlador.cambiar({ tipo: elegido })}
            />
            {tipo === 'RED' && (
              <CamposRed
                red={controlador.red}
                nota="Impresoras TSPL (RT-420BE, TSC, Xprinter de etiquetas) usan el puerto 9100."
              />
            )}
            {tipo === 'BLUETOOTH' && (
              <ElegirPuerto
                direccion={direccionBluetooth.trim()}
                nombre={nombreBluetooth.trim()}
                alCambiar={direccion => controlador.cambiar({ direccionBluetooth: direccion })}
                usar={controlador.usar}
              >
                <Nota>Si es otra que la de tickets, se conecta para cada lote y luego se suelta.</Nota>
              </ElegirPuerto>
            )}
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
