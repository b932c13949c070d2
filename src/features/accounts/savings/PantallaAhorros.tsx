/*
 * Puts the savings screen together as configuration for PaginaSaldos: a list of pots with balance
 * and goal, a PDF report on them, and a history of their movements. The pots are read through
 * obtenerAhorros, and seVe decides which ones this user gets to see in the list and which ones are
 * named in the history. Wording about goals and owners comes from dialogosAhorro, so row and
 * report judge a goal alike. A new pot goes from the dialog to its own page, while the button on a
 * row leads straight into the deposit dialog.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearDinero } from '#ui/text/formato'
import { FUENTES_CUENTA, nombreFuente } from '../fuentes'
import { HistorialMovimientos, type MovimientoHistorial } from '../HistorialMovimientos'
import { PaginaSaldos } from '../PaginaSaldos'
import { abrirAhorro, textoRecordatorio } from './DialogoAhorro'
import {
  duenoDe,
  faltaPara,
  metaConAvance,
  moverDinero,
  parteDeMeta,
  puedeMutarAhorros,
  seVe,
  textoMeta,
} from './dialogosAhorro'
import { type Ahorro, obtenerAhorros } from './ListaAhorros'
import { TIPOS_AHORRO } from './tiposAhorro'

async function nuevo(): Promise<Ahorro | undefined> {
  // Gives undefined when no pot was made; nothing is opened then, and the caller gets that same
  // undefined.
  const ahorro = await abrirAhorro()
  // Its page says that it is there. On a phone a notice would lie over what comes next: the first money.
  if (ahorro) await abrirRegistro('/ahorros/cinta', ahorro)
  return ahorro
}

/**
 * Passes no subgroups, so a deposit from a row goes to the general one. It needs no balance
 * beforehand and works on an empty pot too.
 */
const depositar = (ahorro: Ahorro) => ({
  icono: 'add_card',
  etiqueta: 'Depositar',
  alPresionar: () => moverDinero(ahorro, 'deposito'),
})

/** Others' private pots are as if they weren't there; a deleted one keeps its past. */
const nombreDe = (uuid: string) => {
  // There are three outcomes: a uuid the list doesn't know gets a fixed text, a pot this user may
  // see gets its name, and a private one of somebody else gives undefined. Keep the last two cases
  // apart, or a hidden pot would pass for a deleted one.
  const ahorro = obtenerAhorros().porUuid(uuid)
  if (!ahorro) return 'Ahorro eliminado'
  return seVe(ahorro) ? ahorro.nombre : undefined
}
/**
 * An unknown type shows as its raw code. Where the source has no name, the filter drops it, so no
 * dot is left dangling after the type.
 */
const etiqueta = ({ tipo, fuente }: MovimientoHistorial) =>
  [TIPOS_AHORRO[tipo]?.uno ?? tipo, nombreFuente(fuente)].filter(Boolean).join(' · ')

const nuevoHistorial = () =>
  new HistorialMovimientos('ahorros', {
    nombre: nombreDe,
    etiqueta,
    filtros: FUENTES_CUENTA.map(({ valor, etiqueta }) => ({
      clave: valor,
      grupo: 'fuente',
      etiqueta,
      pasa: ({ fuente }) => fuente === valor,
    })),
    elecciones: [
      {
        clave: 'ahorro',
        etiqueta: 'Ahorro',
        todos: 'Todos los ahorros',
        // A pot that may not be named becomes an empty text here, since nombreDe gives undefined
        // for it.
        valor: ({ de }) => nombreDe(de) ?? '',
        id: ({ de }) => de,
      },
      {
        clave: 'tipo',
        etiqueta: 'Movimiento',
        todos: 'Todo',
        // The plural wording has to be the same one that enOrden lists below, because the order is
        // given in those texts and not in type codes.
        valor: ({ tipo }) => TIPOS_AHORRO[tipo]?.varios ?? tipo,
        enOrden: Object.values(TIPOS_AHORRO).map(({ varios }) => varios),
      },
    ],
  })

const nuevaLista = () =>
  new ListaFiltrada<Ahorro>({
    fuente: obtenerAhorros,
    // Deleted pots leave the list but can still be named in the history, as nombreDe doesn't look
    // at oculto.
    entra: ahorro => !ahorro.oculto && seVe(ahorro),
    texto: ({ nombre, notas }) => [nombre, notas],
    ordenes: {
      saldo: { etiqueta: 'Mayor saldo', por: ({ saldo }) => saldo, descendente: true },
      nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre },
    },
  })

/** What is put aside, and for what. */
export default observer(function PantallaAhorros() {
  // The function itself is passed, not its result: React calls it for the first render, and later
  // renders keep that same list instead of building a new one.
  const [lista] = useState(nuevaLista)
  // One answer serves the add button, the deposit button of each row and the text of the empty
  // page, so they can't contradict each other.
  const puede = puedeMutarAhorros()
  return (
    <PaginaSaldos<Ahorro>
      titulo="Ahorros"
      icono="savings_outlined"
      cuenta="/ahorros/cinta"
      alta={puede && { etiqueta: 'Nuevo ahorro', alPresionar: nuevo }}
      saldos={{
        lista,
        registros: ['ahorro', 'ahorros'],
        pista: 'Buscar ahorro',
        nombre: ({ nombre }) => nombre,
        // On a phone one couldn't read when to save.
        completas: true,
        // Missing details arrive as false or empty text among the row's data, and a pot without a
        // goal has false as its state. The success tone depends on the exact words 'Meta cumplida'
        // from faltaPara, so a change of wording there must be made here too.
        dibujar: ahorro => (
          <FilaLista
            icono={ahorro.privado ? 'lock_outlined' : 'savings_outlined'}
            titulo={ahorro.nombre}
            datos={[
              ahorro.privado && 'Privado',
              duenoDe(ahorro),
              ahorro.meta > 0 && `Meta ${textoMeta(ahorro)}`,
              textoRecordatorio(ahorro),
              ahorro.notas,
            ]}
            cifra={formatearDinero(ahorro.saldo)}
            estado={faltaPara(ahorro)}
            tono={faltaPara(ahorro) === 'Meta cumplida' ? 'exito' : 'normal'}
            parte={parteDeMeta(ahorro)}
            botones={puede ? [depositar(ahorro)] : []}
          />
        ),
        // Adds up just the pots it is handed; with none the sum starts and ends at 0.
        pie: ahorros => (
          <>
            {/* On a phone one goes below the other, each as a whole. */}
            <small style={{ whiteSpace: 'nowrap' }}>Solo en este equipo</small>{' '}
            <span style={{ marginLeft: 12, whiteSpace: 'nowrap' }}>
              Total ahorrado {formatearDinero(ahorros.reduce((suma, { saldo }) => suma + saldo, 0))}
            </span>
          </>
        ),
        vacio: {
          titulo: 'Aún no tienes ahorros',
          mensaje: puede
            ? 'Toca «Nuevo ahorro» para crear tu primera cuenta con meta o recordatorio.'
            : 'Aquí verás lo que se aparta, y cuánto falta para cada meta.',
        },
      }}
      reporte={{
        titulo: 'Relación de ahorros',
        nombreArchivo: 'relacion_ahorros',
        vacio: 'No hay ahorros para el PDF',
        columnas: [
          {
            clave: 'nombre',
            etiqueta: 'Ahorro',
            ancho: 3,
            // A private pot called Sorpresa prints as "Sorpresa (privado)" for its owner. For
            // somebody else the owner's name follows after a comma, because duenoDe is empty only
            // for one's own.
            valor: ahorro =>
              ahorro.privado
                ? `${ahorro.nombre} (${['privado', duenoDe(ahorro)].filter(Boolean).join(', ')})`
                : ahorro.nombre,
          },
          { clave: 'meta', etiqueta: 'Meta', ancho: 2.4, valor: ahorro => metaConAvance(ahorro) || '—' },
          {
            clave: 'falta',
            etiqueta: 'Falta',
            formato: 'moneda',
            ancho: 1.2,
            // Uses the same half cent as the goal check: with a goal of 1000, a balance of 999.99
            // still lacks 0.01, but 999.996 leaves the cell blank. A pot without a goal or one
            // above it gives no positive difference, so it stays blank as well.
            valor: ({ meta, saldo }) => (meta - saldo > 0.005 ? meta - saldo : undefined),
          },
          { clave: 'saldo', etiqueta: 'Saldo', formato: 'moneda', ancho: 1.2, suma: true },
        ],
      }}
      historial={{
        crear: nuevoHistorial,
        pista: 'Buscar ahorro, nota o importe',
        // Movements with an amount of zero or less don't get into the history.
        entra: ({ cantidad }) => cantidad > 0,
        vacio: {
          titulo: 'Todavía no hay movimientos',
          mensaje: 'Aquí verás depósitos, retiros, rendimientos y transferencias de tus ahorros.',
        },
      }}
    />
  )
})
