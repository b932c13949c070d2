/*
 * Shows one savings pot with its goal and its tape, and starts whatever can be done with it.
 * `PantallaAhorro` picks the pot and hides those that the user may not see; `Cuenta` builds the
 * page around one `CuentaMovimientos`, which the capture field, the tape and the printed statement
 * share. Amounts carry a sign from the pot's point of view: above 0 money comes in, below 0 it
 * leaves. Changes to lines pass the drawer check before permission is asked, and are written last.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { alcanzaLaCaja } from '#business/drawer/alcanzaLaCaja'
import type { Fuente } from '#business/drawer/DineroMovido'
import { tienePermiso } from '#nav/access/permisos'
import { regresar } from '#nav/routes/navegador'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { confirmar } from '#ui/dialogs/dialogos'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Boton } from '#ui/fields/Boton'
import { SelectorSegmentos } from '#ui/fields/SelectorSegmentos'
import { FilaLista } from '#ui/lists/FilaLista'
import type { Acciones } from '#ui/pages/accionesEncabezado'
import { PaginaColumnas } from '#ui/pages/PaginaColumnas'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { Seccion } from '#ui/pages/Seccion'
import { useRegistro } from '#ui/pages/useRegistro'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { CintaCuenta } from '../CintaCuenta'
import { CuentaMovimientos, type MovimientoCuenta } from '../CuentaMovimientos'
import { FUENTES_CUENTA, nombreFuente } from '../fuentes'
import { accionesPapel } from '../papelCuenta'
import { CapturaRenglon } from '../tape/CapturaRenglon'
import { VerComprobantes } from '../VerComprobantes'
import { abrirAhorro, textoRecordatorio } from './DialogoAhorro'
import { pedirRenglonAhorro } from './DialogoRenglonAhorro'
import {
  duenoDe,
  faltaPara,
  moverDinero,
  pagarDeuda,
  puedeMutarAhorros,
  rendimiento,
  seVe,
  textoMeta,
  transferir,
} from './dialogosAhorro'
import { type Ahorro, obtenerAhorros, pedirPermisoAhorro } from './ListaAhorros'
import {
  anularMovimientoAhorro,
  corregirMovimientoAhorro,
  moverAhorro,
  obtenerDetallesAhorro,
  renombrarGrupoAhorro,
} from './moverAhorro'
import { conceptoAhorro, papelAhorro } from './papelAhorro'
import { TIPOS_AHORRO } from './tiposAhorro'

/**
 * Spread before the other props, so `Cuenta` can put the name of the pot in place of this title.
 */
const TITULO = { titulo: 'Cinta de ahorro', icono: 'savings_outlined' }

async function eliminar(ahorro: Ahorro): Promise<void> {
  // A balance on either side of 0 blocks this. The margin is just under a cent: 0.01 still counts
  // as money, a rounding remainder doesn't.
  if (Math.abs(ahorro.saldo) > 0.009)
    return mostrarAviso('Ahorros', 'Retira o transfiere el saldo antes de eliminar el ahorro')
  const acepta = await confirmar(
    'Eliminar ahorro',
    `¿Eliminar «${ahorro.nombre}»? El historial se conserva.`,
    { confirmar: 'Eliminar', destructiva: true },
  )
  if (!acepta || !(await pedirPermisoAhorro(ahorro.nombre, 'Eliminar'))) return
  // The pot is only marked, not removed, so its movements still have a pot to belong to.
  await obtenerAhorros().guardar({ ...ahorro, oculto: true }, ahorro)
  avisarHecho('Ahorro eliminado')
  regresar(undefined, { rutaAlterna: '/ahorros' })
}

/**
 * What else an annulment undoes, by type of movement. A type without an entry adds nothing to the
 * question.
 */
const TAMBIEN: Readonly<Record<string, string>> = {
  TRANSFERENCIA_SALIDA: ' También se revierte en el otro ahorro.',
  TRANSFERENCIA_ENTRADA: ' También se revierte en el otro ahorro.',
  PAGO_DEUDA: ' El abono en Deudas también se anula.',
}

/** What is put aside out of the drawer is missing there, also where a line gets another amount or goes. */
const alcanzaPara = (antes: MovimientoCuenta, monto: number, fuente = antes.fuente) => {
  // Only CAJA counts: money from or to any other source doesn't touch the drawer.
  const enCaja = (deCual: string, cuanto: number) => (deCual === 'CAJA' ? cuanto : 0)
  // What the drawer must give on top of what it gave before. A deposit of 500 that becomes 700
  // needs 200 more; moved to BANCO it needs -500, so money comes back. Removing a withdrawal of
  // 200 gives 0 - (-200) = 200, which the drawer has to pay out again.
  return alcanzaLaCaja(enCaja(fuente, monto) - enCaja(antes.fuente, antes.cantidad), 'El cambio')
}

/**
 * Every source but BANCO counts as cash.
 */
const metodoDe = (fuente: Fuente) => (fuente === 'BANCO' ? 'TRANSFERENCIA' : 'EFECTIVO')

async function anular(ahorro: Ahorro, uno: MovimientoCuenta): Promise<void> {
  const importe = formatearDinero(Math.abs(uno.cantidad))
  const que = TIPOS_AHORRO[uno.tipo]?.uno.toLowerCase() ?? 'movimiento'
  // `captura` holds the text of a typed line and is empty for other movements. Those get the
  // longer question, which also tells what is undone elsewhere.
  const acepta = uno.captura
    ? await confirmar('Quitar renglón', `¿Quitar «${conceptoAhorro(uno)}» de ${importe} de la cinta?`, {
        confirmar: 'Quitar',
        destructiva: true,
      })
    : await confirmar(
        `Anular ${que}`,
        `El movimiento de ${importe} se revierte.${TAMBIEN[uno.tipo] ?? ''} ¿Continuar?`,
        { confirmar: 'Anular', destructiva: true },
      )
  // A new amount of 0 stands for the line being gone. Undoing a withdrawal into the drawer takes
  // that money out of it again, so this can fail too.
  if (!acepta || !(await alcanzaPara(uno, 0))) return
  const permiso = await pedirPermisoAhorro(ahorro.nombre, `Anular ${que} de ${importe}`)
  if (!permiso) return
  await anularMovimientoAhorro(uno.id, permiso)
  avisarHecho(uno.captura ? 'Renglón quitado' : 'Movimiento anulado')
}

async function editar(ahorro: Ahorro, uno: MovimientoCuenta): Promise<void> {
  const corregido = await pedirRenglonAhorro(ahorro, uno)
  // Leaving the dialog or changing nothing ends here, before anyone is asked for permission. A new
  // source alone does count as a change.
  if (!corregido || (corregido.texto === uno.captura && corregido.fuente === uno.fuente)) return
  const { monto, concepto: nota, texto: captura, fuente } = corregido
  if (!(await alcanzaPara(uno, monto, fuente))) return
  const permiso = await pedirPermisoAhorro(
    ahorro.nombre,
    `${formatearDinero(uno.cantidad)} → ${formatearDinero(monto)}`,
  )
  if (!permiso) return
  // The corrected line stays in the group where it was.
  const { grupo } = uno
  const metodo = metodoDe(fuente)
  await corregirMovimientoAhorro(uno.id, { monto, nota, captura, grupo, fuente, metodo }, permiso)
}

/** As on an adding machine: above 0 it is put aside, below 0 it is taken out. */
const Captura = observer(({ ahorro, cuenta }: { ahorro: Ahorro; cuenta: CuentaMovimientos }) => {
  // Stays as chosen from one line to the next while the page is open.
  const [fuente, setFuente] = useState<Fuente>('CAJA')
  return (
    <Seccion titulo="Anotar" icono="edit_note_outlined">
      <SelectorSegmentos
        etiqueta="Salió de, o va a"
        valor={fuente}
        opciones={FUENTES_CUENTA}
        alCambiar={setFuente}
      />
      <CapturaRenglon
        etiqueta={`Se anota en «${cuenta.destino}»`}
        pista="500 quincena · -200 gasolina"
        ayuda="Elige arriba de dónde salió o a dónde va. Lo de Caja se refleja en el corte."
        detalle={monto => `${monto < 0 ? 'Va a' : 'Salió de'} ${nombreFuente(fuente).toLowerCase()}`}
        boton="Agregar"
        variante="tonal"
        anotar={async ({ monto, concepto: nota, texto: captura }, uuid) => {
          // Only a withdrawal can fail here: with 150 in the pot, -200 gives 200 > 150.005. The
          // returned text says why; `false` means stopped without a text, and `true` means noted.
          if (-monto > ahorro.saldo + 0.005)
            return `No alcanza: el ahorro tiene ${formatearDinero(ahorro.saldo)}`
          // The signed amount goes in: 500 has to be in the drawer, while -200 adds to it.
          if (fuente === 'CAJA' && !(await alcanzaLaCaja(monto, 'El monto'))) return false
          const permiso = await pedirPermisoAhorro(ahorro.nombre, formatearDinero(monto))
          if (!permiso) return false
          const metodo = metodoDe(fuente)
          const grupo = cuenta.destino
          await moverAhorro(
            ahorro,
            monto > 0 ? 'deposito' : 'retiro',
            { monto: Math.abs(monto), uuid, nota, captura, fuente, metodo, grupo },
            permiso,
          )
          return true
        }}
      />
    </Seccion>
  )
})

interface PropsRenglon {
  ahorro: Ahorro
  uno: MovimientoCuenta
  /**
   * Whether this user may change pots at all. It stays true for a deleted pot, whose lines can
   * still be removed but no longer edited.
   */
  puede: boolean
}

/**
 * The name of the type is repeated below the title only where the title says something else.
 */
const Renglon = ({ ahorro, uno, puede }: PropsRenglon) => (
  <FilaLista
    completa
    titulo={conceptoAhorro(uno)}
    datos={[
      conceptoAhorro(uno) !== TIPOS_AHORRO[uno.tipo]?.uno && TIPOS_AHORRO[uno.tipo]?.uno,
      nombreFuente(uno.fuente),
      fechaCorta(uno.fecha),
      uno.usuario,
    ]}
    cifra={formatearDinero(uno.cantidad)}
    tono={uno.cantidad > 0 ? 'exito' : 'normal'}
    antesDeCifra={<VerComprobantes id={uno.id} />}
    final={
      puede && (
        <MenuMasOpciones
          etiqueta={`Más de ${conceptoAhorro(uno)}`}
          opciones={[
            uno.captura &&
              !ahorro.oculto && {
                icono: 'edit_outlined',
                etiqueta: 'Editar',
                // Offered for typed lines only: others have no text to correct.
                alPresionar: () => editar(ahorro, uno),
              },
            {
              icono: 'delete_outline',
              destructiva: true,
              etiqueta: uno.captura ? 'Quitar' : 'Anular',
              alPresionar: () => anular(ahorro, uno),
            },
          ]}
        />
      )
    }
  />
)

async function leerDetalles(ids: readonly string[]) {
  const detalles = obtenerDetallesAhorro()
  // Looked up before they are loaded, details would seem not to exist, and lines would lose their
  // group and text.
  await detalles.carga
  return new Map(
    ids.flatMap(id => {
      const { grupo, captura, fuente } = detalles.porUuid(id) ?? {}
      // A movement without a stored group is left out of the map instead of getting an empty one.
      // `vence` is always empty here.
      return grupo === undefined
        ? []
        : [[id, { grupo, captura: captura ?? '', fuente: fuente ?? '', vence: '' }] as const]
    }),
  )
}

const nuevaCuenta = (de: string) =>
  new CuentaMovimientos({
    cuenta: 'ahorro',
    de,
    detalles: leerDetalles,
    // An unknown type serves as its own group name. The names that the known types use are passed
    // as reserved.
    grupoUsual: ({ tipo }) => TIPOS_AHORRO[tipo]?.varios ?? tipo,
    reservados: Object.values(TIPOS_AHORRO).map(({ varios }) => varios),
    grupoInicial: 'General',
  })

const PISTA = 'Ej. Quincenas, Tandas, Aguinaldo'

/**
 * Takes the direction first and gives back the handler, so that the header and the "Retirar"
 * button share one function.
 */
type Mover = (direccion: 'deposito' | 'retiro') => () => unknown

/**
 * Passed to the page only while the pot is in use. Paying a debt needs a permission of its own
 * besides.
 */
const accionesDeAhorro = (ahorro: Ahorro, mover: Mover): Acciones => [
  { icono: 'add', etiqueta: 'Depositar', estilo: 'principal', alPresionar: mover('deposito') },
  {
    icono: 'swap_horiz',
    enMenu: true,
    etiqueta: 'Transferir a otro ahorro',
    alPresionar: () => transferir(ahorro),
  },
  {
    icono: 'trending_up',
    enMenu: true,
    etiqueta: 'Registrar rendimiento',
    alPresionar: () => rendimiento(ahorro),
  },
  tienePermiso('acc.deudas.mutar') && {
    icono: 'payments_outlined',
    enMenu: true,
    etiqueta: 'Pagar una deuda',
    alPresionar: () => pagarDeuda(ahorro),
  },
  {
    icono: 'edit_outlined',
    etiqueta: 'Editar ahorro (meta, recordatorio)',
    alPresionar: async () => {
      // Silent when the dialog was left or permission refused, as both bring no pot.
      if (await abrirAhorro(ahorro)) avisarHecho('Ahorro actualizado')
    },
  },
  {
    icono: 'delete_outline',
    destructiva: true,
    enMenu: true,
    etiqueta: 'Eliminar ahorro',
    alPresionar: () => eliminar(ahorro),
  },
]

const Cuenta = observer(({ ahorro }: { ahorro: Ahorro }) => {
  const cuenta = useControlador('CuentaAhorro', () => nuevaCuenta(ahorro.idUuid))
  const puede = puedeMutarAhorros()
  // Stricter than `puede`: a deleted pot takes no new money, edits or group changes, though its
  // lines keep their menu.
  const seUsa = puede && !ahorro.oculto
  // The open groups and the chosen one are read when the button is pressed, not when the page is
  // drawn.
  const mover: Mover = direccion => () =>
    moverDinero(ahorro, direccion, { nombres: cuenta.abiertos, elegido: cuenta.elegido })
  // The progress bar is drawn only with a goal above 0, so the division is never by 0: 300 of
  // 1,200 gives 0.25. Tapping a line edits it under the same conditions as its menu does.
  return (
    <PaginaColumnas
      {...TITULO}
      titulo={ahorro.nombre}
      acciones={[
        ...(seUsa ? accionesDeAhorro(ahorro, mover) : []),
        ...accionesPapel('Estado de ahorro', cuenta, () => papelAhorro(ahorro, cuenta)),
      ]}
      columna1={
        <>
          <Seccion
            titulo="Ahorrado"
            icono={ahorro.privado ? 'lock_outlined' : 'savings_outlined'}
            subtitulo={[
              ahorro.oculto && 'Eliminado',
              'Solo en este equipo',
              ahorro.privado && 'Privado',
              duenoDe(ahorro),
              ahorro.meta > 0 && `Meta ${textoMeta(ahorro)}`,
              faltaPara(ahorro),
              textoRecordatorio(ahorro),
              ahorro.notas,
            ]
              .filter(Boolean)
              .join(' · ')}
          >
            <strong style={{ fontSize: 30 }}>{formatearDinero(ahorro.saldo)}</strong>
            {ahorro.meta > 0 && (
              <BarraAvance
                etiqueta="Avance de la meta"
                fraccion={ahorro.saldo / ahorro.meta}
                style={{ height: 10, borderRadius: 5 }}
              />
            )}
            {seUsa && (
              <Boton etiqueta="Retirar" deshabilitado={ahorro.saldo <= 0.009} alPresionar={mover('retiro')} />
            )}
          </Seccion>
          {seUsa && <Captura ahorro={ahorro} cuenta={cuenta} />}
        </>
      }
      columna2={
        <CintaCuenta
          cuenta={cuenta}
          de={ahorro.idUuid}
          puedeCambiar={seUsa}
          pista={PISTA}
          vacio="Sin renglones. Anota lo que guardas, por ejemplo: 500 quincena · -200 gasolina"
          dibujar={uno => <Renglon key={uno.id} ahorro={ahorro} uno={uno} puede={puede} />}
          alTocar={uno => seUsa && uno.captura && editar(ahorro, uno)}
          renombrar={(subgrupo, nombre) => renombrarGrupoAhorro(ahorro, subgrupo, nombre)}
        />
      }
    />
  )
})

/** One pot: what is in it, how it came there, and what is missing to its goal. */
export default observer(function PantallaAhorro() {
  // Either the pot or, where there is none to show, a state that isn't an object.
  const ahorro = useRegistro(obtenerAhorros())
  // Somebody else's private pot is as if it weren't there.
  const estado = typeof ahorro === 'object' && !seVe(ahorro) ? 'perdido' : ahorro
  // The key makes React build a new `Cuenta` for another pot; otherwise the chosen source of the
  // last one would carry over.
  return typeof estado === 'object' ? (
    <Cuenta key={estado.idUuid} ahorro={estado} />
  ) : (
    <PaginaSinRegistro {...TITULO} estado={estado} rutaAlterna="/ahorros" />
  )
})
