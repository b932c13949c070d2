/*
 * Shows the debt account of one holder: the balance and a line for noting debts in one column, the
 * tape with its subgroups in the other. The page finds the holder by the id in the route; Cuenta
 * then makes the tape's controller for that uuid and hands both down to the capture line, the rows
 * and the menus. Noting or editing a line asks for a permit with the balance before and after, and
 * the write follows only with that permit. Payments go through a dialog of their own, and payment
 * dates are set without a permit being asked here.
 */
import { observer } from 'mobx-react-lite'
import { tienePermiso } from '#nav/access/permisos'
import { seLeOfrece } from '#nav/routes/lugares'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { avisarGuardado } from '#ui/dialogs/avisarGuardado'
import { avisarHecho } from '#ui/dialogs/avisos'
import { elegirFecha, elegirOpcion, ingresarTexto } from '#ui/dialogs/dialogos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { hoy } from '#ui/hoy'
import { FilaLista } from '#ui/lists/FilaLista'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { mientrasSeLeen } from '#ui/pages/useRegistro'
import { fechaConAnio, fechaCorta, fechaIso, formatearDinero } from '#ui/text/formato'
import { type AvisoSubgrupo, CintaCuenta } from '../CintaCuenta'
import type { CuentaMovimientos, MovimientoCuenta, SubgrupoCuenta } from '../CuentaMovimientos'
import { nombreFuente } from '../fuentes'
import { cargarDeuda, corregirDeuda, fijarFechaPago, renombrarGrupoDeuda } from '../moverDeuda'
import { accionesPapel } from '../papelCuenta'
import { pedirPermisoDeuda } from '../pedirPermisoDeuda'
import { CapturaRenglon } from '../tape/CapturaRenglon'
import { leerCargoCapturado } from '../tape/leerCargo'
import { VerComprobantes } from '../VerComprobantes'
import { anular } from './anular'
import { abrirPagoDeuda } from './dialogosDeuda'
import { obtenerAcreedores, type Titular, tipoTitular, titularPorUuid } from './ListaAcreedores'
import {
  admiteFechaPago,
  conceptoDeuda,
  esDeAntes,
  estadoPago,
  nombreMovimiento,
  nuevaCuentaDeuda,
  papelDeuda,
  seAnula,
  seCorrige,
  TONOS_PAGO,
  venceDe,
} from './movimientosDeuda'

const TITULO = { titulo: 'Cinta de deuda', icono: 'account_balance_wallet_outlined' }
const PISTA = 'Ej. Préstamo marzo, Renta local'

const PAGO = 'pago'
const CORRECCION = 'correccion'
/** Who types "-500 abono" has mostly paid it: then it is missing in the drawer, too. */
const pagoOCorreccion = (monto: number) =>
  elegirOpcion(
    `¿Pagaste ${formatearDinero(monto)}?`,
    [
      { valor: PAGO, etiqueta: 'Sí, lo pagué', icono: 'payments_outlined' },
      {
        valor: CORRECCION,
        etiqueta: 'No, es una corrección',
        detalle: 'Sin dinero: solo cambia lo que debes',
        icono: 'edit_note_outlined',
      },
    ],
    undefined,
    // The Enter that ended the line may come twice.
    { inesperada: true },
  )

/**
 * The typed line goes to the subgroup that was the tape's destination when this was drawn, so the
 * label and the write name the same one, even if another is chosen while a dialog is open.
 */
const Captura = observer(({ titular, cuenta }: { titular: Titular; cuenta: CuentaMovimientos }) => {
  const grupo = cuenta.destino
  return (
    <Seccion titulo="Anotar deuda" icono="edit_note_outlined">
      <CapturaRenglon
        etiqueta={`Se anota en «${grupo}»`}
        pista="500 préstamo · -200 corrección"
        ayuda={
          seLeOfrece('/crm-tareas')
            ? 'Usa subgrupos con fecha de pago para que te llegue el recordatorio en Tareas'
            : undefined
        }
        boton="Agregar"
        variante="tonal"
        anotar={async ({ monto, concepto: nota, texto: captura }, uuid) => {
          // A negative amount is either a payment or a correction, and the user has to say which.
          // With nothing owed (0.009 or less) there is nothing to pay, so it is taken for a
          // correction unasked. "-200" with 500 owed asks; "-200" with 0 owed doesn't.
          const que = monto < 0 && titular.deuda > 0.009 ? await pagoOCorreccion(-monto) : CORRECCION
          // A question left unanswered writes nothing and gives false, as a payment not made and a
          // permit not granted do further down.
          if (!que) return false
          // The payment dialog takes positive amounts, so -500 is handed on as 500. It does the
          // whole payment, and nothing may be charged here afterwards or the debt would fall
          // twice.
          if (que === PAGO)
            return (
              (await abrirPagoDeuda(
                titular,
                { nombres: cuenta.abiertos, elegido: grupo },
                { monto: -monto, nota },
              )) === true
            )
          // The permit is asked for with the balance as it is and as it would be: 500 owed and a
          // line of -50 give 500 and 450.
          const permiso = await pedirPermisoDeuda(titular.nombre, titular.deuda, titular.deuda + monto)
          // A destination without a subgroup on the tape finds nothing here, and the charge then
          // goes without a date.
          const subgrupo = cuenta.subgrupos.find(({ nombre }) => nombre === grupo)
          // The new line takes over the day by which its subgroup is still to be paid, so that one
          // subgroup doesn't end up with dated and undated debts side by side.
          const vence = subgrupo && venceDe(subgrupo, titular.deuda)
          if (permiso) await cargarDeuda(titular, { monto, nota, captura, grupo, vence, uuid }, permiso)
          return permiso !== undefined
        }}
      />
    </Seccion>
  )
})

/**
 * Offers the line as it was typed, so that "3*120 cajas" can be changed as such. A line without
 * that text is put together from amount and note: 500 and "renta" give "500 renta", and trim drops
 * the blank where there is no note.
 */
async function editar(titular: Titular, uno: MovimientoCuenta): Promise<void> {
  const inicial = uno.captura || `${uno.cantidad} ${uno.nota}`.trim()
  const texto = await ingresarTexto({
    titulo: 'Editar renglón',
    etiqueta: 'Monto primero, luego la nota',
    inicial,
    // An amount of 0 is refused just like a text without one, since both are falsy here.
    validar: escrito =>
      leerCargoCapturado(escrito)?.monto ? undefined : 'El renglón debe empezar con un monto',
  })
  // Cancelled or unchanged text ends here, before anybody is asked for a permit.
  const leido = texto && texto !== inicial ? leerCargoCapturado(texto) : undefined
  if (!leido) return
  const { monto, concepto: nota, texto: captura } = leido
  // The old amount comes off before the new one goes on: with 700 owed, a line of 500 put right to
  // 450 leaves 700 - 500 + 450 = 650.
  const permiso = await pedirPermisoDeuda(titular.nombre, titular.deuda, titular.deuda - uno.cantidad + monto)
  if (permiso) await corregirDeuda(titular, uno.id, { monto, nota, captura }, permiso)
}

interface PropsRenglon {
  titular: Titular
  uno: MovimientoCuenta
  puede: boolean
}

/**
 * Negative amounts lower the debt and get the tone of success. The kind of movement stands apart
 * only where the concept doesn't begin with it already, so that it isn't read twice. The menu
 * needs both the right to change debts and a line that can be taken back; editing needs a line
 * that can be corrected, too.
 */
const Renglon = ({ titular, uno, puede }: PropsRenglon) => (
  <FilaLista
    completa
    titulo={conceptoDeuda(uno)}
    datos={[
      !conceptoDeuda(uno).startsWith(nombreMovimiento(uno)) && nombreMovimiento(uno),
      nombreFuente(uno.fuente),
      fechaCorta(uno.fecha),
      uno.usuario,
    ]}
    cifra={formatearDinero(uno.cantidad)}
    tono={uno.cantidad < 0 ? 'exito' : 'normal'}
    antesDeCifra={<VerComprobantes id={uno.id} deNube={uno.comprobantes} />}
    final={
      puede &&
      seAnula(uno) && (
        <MenuMasOpciones
          etiqueta={`Más de ${conceptoDeuda(uno)}`}
          opciones={[
            seCorrige(uno) && {
              icono: 'edit_outlined',
              etiqueta: 'Editar',
              alPresionar: () => editar(titular, uno),
            },
            {
              icono: 'delete_outline',
              destructiva: true,
              etiqueta: seCorrige(uno) ? 'Quitar' : 'Anular abono',
              alPresionar: () => anular(titular, uno),
            },
          ]}
        />
      )
    }
  />
)

/**
 * The time without a zone makes this local midnight. The bare day would be read as UTC and show as
 * the day before anywhere west of Greenwich.
 */
const fechaDe = (iso: string) => new Date(`${iso}T00:00`)
const MS_SEMANA = 7 * 86_400_000

/**
 * Proposes the date already set, or else a week from now. The choice runs from 1 January of last
 * year, so that overdue days can be entered, to 1 January five years ahead: in 2026, from 2025 to
 * 2031.
 */
async function pedirFechaPago(titular: Titular, subgrupo: SubgrupoCuenta): Promise<void> {
  const anio = new Date().getFullYear()
  const dia = await elegirFecha({
    titulo: `Fecha de pago de «${subgrupo.nombre}»`,
    inicial: subgrupo.vence ? fechaDe(subgrupo.vence) : new Date(Date.now() + MS_SEMANA),
    desde: new Date(anio - 1, 0, 1),
    hasta: new Date(anio + 5, 0, 1),
  })
  // Closing the picker leaves the old date as it was.
  if (!dia) return
  await fijarFechaPago(titular, subgrupo, fechaIso(dia))
  // A reminder is promised only to those who are offered the tasks page; the others just read the
  // day.
  avisarHecho(seLeOfrece('/crm-tareas') ? 'Te recordaremos en Tareas' : `Se pagará el ${fechaConAnio(dia)}`)
}

async function quitarFechaPago(titular: Titular, subgrupo: SubgrupoCuenta): Promise<void> {
  await fijarFechaPago(titular, subgrupo, '')
  avisarHecho('Fecha quitada')
}

/**
 * Indexed with what estadoPago gives, like TONOS_PAGO: a further state needs an entry here as
 * well.
 */
const ICONOS = { vencida: 'event_busy_outlined', pronto: 'notification_important_outlined', ok: 'event' }

/**
 * Debts from before the tape get their fixed text first, whatever date they may have. The balance
 * of the whole account is needed besides the subgroup, as a debt may have been paid without naming
 * the subgroup.
 */
function avisoDe(subgrupo: SubgrupoCuenta, deuda: number): AvisoSubgrupo | undefined {
  if (esDeAntes(subgrupo)) return { texto: 'Deuda registrada antes de usar la cinta' }
  const vence = venceDe(subgrupo, deuda)
  const estado = estadoPago(vence, hoy())
  // No date means no state, and leaving here keeps fechaDe from making an invalid date.
  if (!estado) return undefined
  const dia = fechaConAnio(fechaDe(vence))
  return {
    texto: estado === 'vencida' ? `Vencida desde el ${dia}` : `Pagar antes del ${dia}`,
    icono: ICONOS[estado],
    tono: TONOS_PAGO[estado],
  }
}

const Cuenta = observer(({ titular }: { titular: Titular }) => {
  const cuenta = useControlador('CuentaDeuda', () => nuevaCuentaDeuda(titular.idUuid))
  const puede = tienePermiso('acc.deudas.mutar')
  const { nombre, telefono, notas, deuda, esProveedor } = titular
  const abonar = async () => {
    if (await abrirPagoDeuda(titular, { nombres: cuenta.abiertos, elegido: cuenta.elegido }))
      avisarGuardado('Abono registrado', 'Abono pendiente')
  }
  // The date can be taken away only where one is still in force; a subgroup that admits none gets
  // no menu entries.
  const menu = (subgrupo: SubgrupoCuenta): Acciones => {
    if (!admiteFechaPago(subgrupo, deuda)) return []
    const vence = venceDe(subgrupo, deuda)
    return [
      {
        icono: 'event',
        etiqueta: vence ? 'Cambiar fecha de pago' : 'Fecha de pago',
        alPresionar: () => pedirFechaPago(titular, subgrupo),
      },
      vence && {
        icono: 'event_busy_outlined',
        etiqueta: 'Quitar fecha de pago',
        alPresionar: () => quitarFechaPago(titular, subgrupo),
      },
    ]
  }
  // The sign decides the wording and the amount is shown without it: -80 reads "Te debe" $80.00
  // with the button "Me pagó". Within 0.009 of zero that button is disabled.
  return (
    <PaginaColumnas
      {...TITULO}
      titulo={nombre}
      acciones={[
        puede && {
          icono: 'payments_outlined',
          etiqueta: deuda < -0.009 ? 'Me pagó' : 'Abonar',
          estilo: 'principal' as const,
          habilitado: Math.abs(deuda) > 0.009,
          alPresionar: abonar,
        },
        ...accionesPapel('Estado de cuenta', cuenta, () => papelDeuda(titular, cuenta), telefono),
      ]}
      columna1={
        <>
          <Seccion
            titulo={deuda < -0.009 ? 'Te debe' : 'Le debes'}
            icono={esProveedor ? 'local_shipping_outlined' : 'person_outline'}
            subtitulo={[tipoTitular(titular), telefono, notas].filter(Boolean).join(' · ')}
          >
            <strong style={{ fontSize: 30 }}>{formatearDinero(Math.abs(deuda))}</strong>
            {!esProveedor && <small>Lo que pagas aquí no cuenta como gasto en tus resultados.</small>}
          </Seccion>
          {puede && <Captura titular={titular} cuenta={cuenta} />}
        </>
      }
      columna2={
        <CintaCuenta
          cuenta={cuenta}
          de={titular.idUuid}
          puedeCambiar={puede}
          pista={PISTA}
          vacio="Sin renglones. Anota lo que debes, por ejemplo: 500 préstamo ó 3*120 cajas"
          dibujar={uno => <Renglon key={uno.id} titular={titular} uno={uno} puede={puede} />}
          alTocar={uno => puede && seCorrige(uno) && editar(titular, uno)}
          renombrar={(subgrupo, nuevo) => renombrarGrupoDeuda(titular, subgrupo, nuevo)}
          menu={menu}
          aviso={uno => avisoDe(uno, deuda)}
        />
      }
    />
  )
})

/** What the shop owes one supplier or lender, and how it came to that. */
export default observer(function PantallaCuentaDeuda() {
  const { id = '' } = useRuta().consulta
  const titular = titularPorUuid(id)
  const listas = [buscar('ListaProveedores'), obtenerAcreedores()]
  // The holder may be in either list, so the record can be called lost only once both are read.
  const leidas = listas.filter(({ cargada }) => cargada).length === listas.length
  // A holder already found is shown without waiting for the other list. The key makes a new Cuenta
  // for another holder, so that no tape is carried over from the last one.
  if (titular) return <Cuenta key={titular.idUuid} titular={titular} />
  return (
    <PaginaSinRegistro
      {...TITULO}
      estado={!id ? undefined : leidas ? 'perdido' : mientrasSeLeen(...listas)}
      rutaAlterna="/deudas"
    />
  )
})
