/*
 * Edits how tickets are laid out and how strongly the printer marks them, reading ajustes and
 * writing partial changes through the controller's cambiar. Width, bold type and the company head
 * show whatever the destination, because they also shape a ticket seen on the screen. Cutting,
 * margins, intensity, the head model and the driver profile need a chosen printer that speaks
 * ESC/POS. Cabeza and Margen are split off as observers that work on the same controller.
 */
import { observer } from 'mobx-react-lite'
import { AjustadorValor } from '#ui/fields/AjustadorValor'
import { Boton } from '#ui/fields/Boton'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { Ajuste } from '#ui/pages/Ajuste'
import { Seccion } from '#ui/pages/Seccion'
import { autocorteEfectivo, FAMILIAS, PERFILES_TEXTO, perfilTexto } from '../impresora'
import type { ControladorImpresoras } from './ControladorImpresoras'
import { FilaAjuste, Nota } from './FilaAjuste'

type Props = { controlador: ControladorImpresoras }

/**
 * The as const narrows the values to 58 and 80, so the selector can't hand cambiar some other
 * width. The option lists below do the same for their own levels.
 */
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
/**
 * Speed has two levels where density has three, so the two lists can't stand in for one another.
 */
const VELOCIDADES = [
  { valor: 0, etiqueta: 'Normal' },
  { valor: 1, etiqueta: 'Lenta' },
] as const

/**
 * Settings for the print head, narrowed by the chosen model family. The test button stays in view
 * for every family, GENERAL included, since its strips are what helps to choose one.
 */
const Cabeza = observer(({ controlador }: Props) => {
  const { ajustes, cambiar, probarModelos } = controlador
  // The family decides which controls appear: GENERAL shows neither density nor speed, EPSON and
  // TERMICA show both, and any other family shows density alone. Changing it writes only the
  // family, so density and speed aren't reset from here when their controls are hidden. A new
  // family gets density by default, and speed only if it is added to that test.
  const familia = ajustes.impresoraCabezaFamilia
  return (
    <>
      <Desplegable
        etiqueta="Modelo de impresora (avanzado)"
        valor={familia}
        opciones={FAMILIAS}
        alCambiar={impresoraCabezaFamilia => cambiar({ impresoraCabezaFamilia })}
        ayuda={
          'Si el ticket sale tenue, usa "Probar modelos": imprime una tira por modelo con su nombre. Elige el que salga más oscuro. Si arriba de una tira sale una letra o símbolo suelto (á, #, x), tu impresora no entiende ese modelo: no lo elijas. "General" no cambia nada en la impresora.'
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

/**
 * One stepper serves both margins: lado names the setting to read and, as a computed key, the one
 * to write, so the left and right values move apart from each other.
 */
const Margen = observer(
  ({ controlador, lado }: Props & { lado: 'impresoraMargenIzqMm' | 'impresoraMargenDerMm' }) => {
    const { ajustes, cambiar } = controlador
    const titulo = lado === 'impresoraMargenIzqMm' ? 'Margen izquierdo' : 'Margen derecho'
    // Runs from 0 to 10 mm in steps of 0.5. At 9.5 one step up gives 10, and then the increase is
    // undefined; at 0 the decrease is. Halves are exact in floating point, so repeated steps from
    // a half-millimetre value meet both ends exactly, without rounding.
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

/**
 * Some controls show a worked-out value but store the raw choice. The autocut switch shows
 * autocorteEfectivo(ajustes) and writes impresoraAutocorte; the driver list shows the profile that
 * perfilTexto finds and writes impresoraDriverPerfil. Reading the raw setting instead could show
 * something other than what those functions settle on.
 */
export const SeccionPapel = observer(({ controlador }: Props) => {
  // caracteres comes from the controller and isn't worked out here, so the width row shows its
  // current count beside the two roll sizes. The methods are taken off the controller, so they
  // must work without it as their this.
  const { ajustes, cambiar, caracteres, hablaEscPos, imprimirPrueba } = controlador
  // An empty type means that no printer is chosen. That alone removes the test button, while the
  // group of driver settings below also needs hablaEscPos: a chosen printer without ESC/POS keeps
  // the test button but not that group.
  const conImpresora = ajustes.impresoraTipo !== ''
  return (
    <Seccion
      titulo="Papel y driver"
      icono="straighten_rounded"
      subtitulo="Ancho de rollo, negritas, márgenes y prueba."
      accesorio={
        // Tickets that are only seen on the screen have a width, too.
        conImpresora && (
          <Boton
            variante="tonal"
            etiqueta="Imprimir prueba"
            icono="print_outlined"
            alPresionar={imprimirPrueba}
          />
        )
      }
    >
      <Ajuste nombre="impresoraAnchoMm">
        <FilaAjuste titulo="Ancho de papel" detalle={`58 mm o 80 mm · ${caracteres} caracteres`}>
          <SelectorSegmentos
            etiqueta="Ancho de papel"
            valor={ajustes.impresoraAnchoMm}
            opciones={ANCHOS}
            alCambiar={impresoraAnchoMm => cambiar({ impresoraAnchoMm })}
          />
        </FilaAjuste>
      </Ajuste>
      <Ajuste nombre="impresoraTicketNegritas">
        <Interruptor
          etiqueta="Letra en negritas"
          detalle="Recomendado: el ticket se lee bien en cualquier impresora térmica sin ajustarla."
          valor={ajustes.impresoraTicketNegritas}
          alCambiar={impresoraTicketNegritas => cambiar({ impresoraTicketNegritas })}
        />
      </Ajuste>
      <Ajuste nombre="ticketMostrarLogoYDatosEmpresa">
        <Interruptor
          etiqueta="Logo y datos de la empresa"
          detalle="Encabezan el ticket. Apágalo si tu papel ya los trae impresos."
          valor={ajustes.ticketMostrarLogoYDatosEmpresa}
          alCambiar={ticketMostrarLogoYDatosEmpresa => cambiar({ ticketMostrarLogoYDatosEmpresa })}
        />
      </Ajuste>
      {conImpresora && hablaEscPos && (
        <>
          <Ajuste nombre="impresoraAutocorte">
            <Interruptor
              etiqueta="Autocorte al terminar"
              detalle="Corta el papel al final de cada ticket."
              valor={autocorteEfectivo(ajustes)}
              alCambiar={impresoraAutocorte => cambiar({ impresoraAutocorte })}
            />
          </Ajuste>
          <Margen controlador={controlador} lado="impresoraMargenIzqMm" />
          <Margen controlador={controlador} lado="impresoraMargenDerMm" />
          <Nota>
            Súbelo si tu impresora corta texto en la orilla. El ticket se reduce para caber; usa "Imprimir
            prueba" para calibrar.
          </Nota>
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
          <Desplegable
            etiqueta="Driver / perfil"
            valor={perfilTexto(ajustes).valor}
            opciones={PERFILES_TEXTO}
            alCambiar={impresoraDriverPerfil => cambiar({ impresoraDriverPerfil })}
            ayuda={`${perfilTexto(ajustes).detalle}. Cuenta para "Generar ticket", que sale con las letras de la propia impresora.`}
          />
        </>
      )}
    </Seccion>
  )
})
