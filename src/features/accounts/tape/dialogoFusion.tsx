/*
 * Joins subgroups and notes of a customer's tape into one subgroup, by way of a dialog that shows
 * beforehand what they come to. The ticks, the destination, the typed name and the wish for VAT
 * are state; which subgroups take part, whether something is invoiced and the totals are worked
 * out anew on each drawing from the live tape. Accepting checks the choice, asks for permission if
 * tax would be dropped, joins, and only then closes and selects the result. Notes without any
 * subgroup can instead be joined into one note.
 */
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Cliente } from '#business/customer/Cliente'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear2 } from '#data/database/valores'
import { unirMarcados } from '#features/sales/changes/puertas'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'
import { Casilla } from '#ui/fields/Casilla'
import { Desplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { contar } from '#ui/lists/NombreRegistros'
import { enUnaFrase } from '#ui/text/enUnaFrase'
import { formatearDinero } from '#ui/text/formato'
import { ivaElegido } from '../charges/ListaCargosAuto'
import { mismoNombre } from '../ListaSubgrupos'
import { permisoSinDinero } from './accionesRenglon'
import { type CintaCliente, etiquetaNota, fallaDeNombre } from './CintaCliente'
import { candadoDe } from './candado'
import { ivaDe, llevaIva, seSumaIva } from './RenglonCinta'
import { fusionar, type Subgrupo, seFusiona } from './subgrupos'

interface PropsFusion {
  cinta: CintaCliente
  cliente: Cliente
  /** What somebody began with. */
  inicial: string
  cerrar: () => void
}

/**
 * Stands in the list of destinations for a subgroup that has yet to be named; the name field shows
 * only while this is chosen.
 */
const NUEVO = ''

interface PropsMarcar {
  cinta: CintaCliente
  marcados: ReadonlySet<string>
  alMarcar: (clave: string, si: boolean) => void
}

/**
 * Subgroups are ticked by name and notes by their label, both in the same set, so the key passed
 * to `alMarcar` must be the very one that `marcados` is asked for. A note that can't be joined is
 * shown but disabled, with the reason in its text.
 */
const QueSeJunta = observer(({ cinta: { abiertos: subgrupos, notas }, marcados, alMarcar }: PropsMarcar) => (
  <fieldset aria-label="Qué se junta" style={{ border: 0, margin: 0, padding: 0 }}>
    {subgrupos.map(uno => (
      <Casilla
        key={uno.nombre}
        etiqueta={`${uno.nombre} · ${formatearDinero(uno.total)}`}
        valor={marcados.has(uno.nombre)}
        alCambiar={si => alMarcar(uno.nombre, si)}
      />
    ))}
    {notas.map(nota => (
      <Casilla
        key={nota.idUuid}
        etiqueta={`${etiquetaNota(nota)} · ${formatearDinero(nota.saldoPendiente)}${seFusiona(nota) ? '' : ' · tiene abonos o CFDI'}`}
        valor={marcados.has(etiquetaNota(nota))}
        deshabilitado={!seFusiona(nota)}
        alCambiar={si => alMarcar(etiquetaNota(nota), si)}
      />
    ))}
  </fieldset>
))

/** What they come to together. `conIva`: somebody wants VAT on top of all that was typed, or none; else each line keeps its own. */
function sumarJuntos(subgrupos: readonly Subgrupo[], notas: readonly ResumenVenta[], conIva?: boolean) {
  // Lines that were paid and put away have no part in the tax, neither in what there is nor in
  // what would be added.
  const renglones = subgrupos.flatMap(uno => uno.renglones).filter(({ guardado }) => !guardado)
  const sumar = (cuales: readonly number[]) => redondear2(cuales.reduce((suma, uno) => suma + uno, 0))
  const antes = sumar(renglones.map(({ iva }) => iva))
  // A line that already has tax keeps it, so it is never taxed twice. Of the others only those
  // that `llevaIva` accepts get any.
  const nuevo = () => sumar(renglones.map(uno => uno.iva || (llevaIva(uno) ? ivaDe(uno.monto) : 0)))
  // Three answers, not two: undefined leaves the tax as it is, true adds what is missing, false
  // takes it to zero.
  const iva = conIva === undefined ? antes : conIva ? nuevo() : 0
  // The subgroup totals already contain the present tax, so only the difference is added. For 50
  // and 30 without tax, switching on gives 80 + 12.80 − 0 = 92.80; switching off again from there
  // gives 92.80 + 0 − 12.80 = 80.
  const total = sumar([
    ...subgrupos.map(uno => uno.total),
    ...notas.map(({ saldoPendiente }) => saldoPendiente),
    iva - antes,
  ])
  return { iva, total }
}

/** Below many notes a phone has no room for what is wrong. */
const aLaVista = (aviso: Element | null) => aviso?.scrollIntoView({ block: 'nearest' })

/** Subgroups and notes that become one subgroup; notes alone may become one note instead. */
const DialogoFusion = observer(({ cinta, cliente, inicial, cerrar }: PropsFusion) => {
  // Worked out once, at the first drawing, so the tape must be loaded before the dialog opens. A
  // starting name that fits neither an open subgroup nor a joinable note leaves everything
  // unticked.
  const [marcados, setMarcados] = useState<ReadonlySet<string>>(() => {
    // What can't be joined couldn't be left out again either.
    const nota = cinta.notas.find(una => etiquetaNota(una) === inicial)
    const cabe = nota ? seFusiona(nota) : cinta.abiertos.some(uno => uno.nombre === inicial)
    return new Set(cabe ? [inicial] : [])
  })
  const [elegido, setElegido] = useState<string>()
  const [nombre, setNombre] = useState('')
  const [falla, setFalla] = useState('')
  const [ivaElegida, setIva] = useState<boolean>()
  const { abiertos: subgrupos, notas } = cinta
  // Filtered from the live tape, so a ticked subgroup that has since gone takes no part, though
  // its key stays in the set.
  const suyos: readonly Subgrupo[] = subgrupos.filter(uno => marcados.has(uno.nombre))
  const suyas: readonly ResumenVenta[] = notas.filter(nota => marcados.has(etiquetaNota(nota)))
  // Until somebody chooses, the destination follows the ticks: the first ticked subgroup in the
  // order of the tape, else the first of all, else a new one.
  const destino = elegido ?? suyos[0]?.nombre ?? subgrupos[0]?.nombre ?? NUEVO
  // A new name may be that of one that is there.
  const hay = subgrupos.find(uno => (destino ? uno.nombre === destino : mismoNombre(uno.nombre, nombre)))
  // The destination takes part even if it isn't ticked, since its lines end up in the same
  // subgroup; its amount belongs in the total and its invoiced lines block the VAT. With nothing
  // ticked it stays out, so the total starts at zero.
  const juntos = subgrupos.filter(uno => suyos.includes(uno) || (marcados.size > 0 && uno === hay))
  const facturado = juntos.some(({ renglones }) => renglones.some(candadoDe))
  // What was chosen before something invoiced came along can't be done to that.
  const iva = facturado ? undefined : ivaElegida
  const queda = sumarJuntos(juntos, suyas, iva)
  // What the switch shows while nobody has touched it. It is only for display: what is passed on
  // when joining is `iva`, which then stays undefined.
  const seSumaria = seSumaIva(
    juntos.flatMap(({ todos }) => todos),
    hay && ivaElegido(cliente.idUuid, hay.nombre),
  )
  // Leaves the wish for VAT as it was. If something invoiced is ticked and then unticked, the
  // earlier choice counts again.
  const marcar = (clave: string, si: boolean) => {
    setFalla('')
    setMarcados(antes => new Set(si ? [...antes, clave] : [...antes].filter(uno => uno !== clave)))
  }
  // Every check that fails returns with the dialog still open and the ticks in place, so nothing
  // has to be entered again.
  const aceptar = async () => {
    // Where it goes is the second one; a note can become a subgroup by itself.
    const cuantos = new Set(hay ? [...marcados, hay.nombre] : marcados).size
    // Two different things are needed unless a note is among them. Recargas into itself counts
    // one, and so does Recargas alone into a new name; Recargas into an unticked Copias counts
    // two.
    if (!suyas.length && cuantos < 2) return setFalla('Selecciona al menos dos elementos')
    // A typed name that matches an existing subgroup takes that one's spelling, so "copias" goes
    // into Copias.
    const grupo = hay?.nombre ?? nombre.trim()
    // The rules for names apply only to new ones; a subgroup that already exists is taken with the
    // name it has.
    const mal = grupo ? !hay && fallaDeNombre(grupo) : 'Escribe el nombre del subgrupo destino'
    if (mal) return setFalla(mal)
    // Taking the tax off lowers what the customer owes. Called without a wish, the sum gives the
    // tax there is now: with 8 and 4.80, permission is asked for 12.80. Adding tax, or having none
    // to take off, needs no permission.
    const deja = iva === false ? sumarJuntos(juntos, suyas).iva : 0
    const permiso = deja > 0 ? await permisoSinDinero(cliente, deja) : 'sube'
    if (!permiso) return
    try {
      const juntar = { subgrupos: suyos, notas: suyas }
      // Gets only what was ticked, with the destination as a name. The last argument is left
      // undefined when nobody decided about VAT, so that joining doesn't change it.
      await fusionar(cliente, juntar, grupo, iva === undefined ? undefined : { con: iva, permiso })
    } catch (error) {
      return avisoError(mensajeDeError(error), { titulo: 'Fusionar', error })
    }
    // Reached only when joining succeeded. The tape then selects the subgroup in which everything
    // ended up.
    cerrar()
    cinta.elegir(grupo)
    avisarHecho(`Fusionado en «${grupo}»`)
  }
  // Who thinks again finds what he had marked.
  const unir = async () => {
    if (await unirMarcados(suyas)) cerrar()
  }
  return (
    <MarcoDialogo
      titulo="Fusionar en la cinta"
      icono="merge"
      cerrar={cerrar}
      principal={{ etiqueta: 'Fusionar', icono: 'merge', alPresionar: aceptar }}
      otras={suyas.length > 1 && !suyos.length ? [{ etiqueta: 'Unir notas', alPresionar: unir }] : []}
    >
      <div style={{ display: 'grid', gap: 10 }}>
        <QueSeJunta cinta={cinta} marcados={marcados} alMarcar={marcar} />
        <Desplegable
          etiqueta="Subgrupo destino"
          valor={destino}
          opciones={[
            ...subgrupos.map(uno => ({ valor: uno.nombre, etiqueta: uno.nombre })),
            { valor: NUEVO, etiqueta: 'Nuevo subgrupo…' },
          ]}
          alCambiar={cual => {
            // The switch's default depends on the destination, so a choice made for another one is
            // dropped.
            setElegido(cual)
            setIva(undefined)
            setFalla('')
          }}
        />
        {destino === NUEVO && (
          <CampoTexto etiqueta="Nombre del subgrupo" valor={nombre} alCambiar={setNombre} maximo={80} />
        )}
        <Interruptor
          etiqueta="Agregar IVA 16%"
          detalle={
            facturado
              ? 'El destino tiene renglones facturados'
              : 'A lo que se escribe; los productos ya lo traen en su precio'
          }
          valor={iva ?? seSumaria}
          deshabilitado={facturado}
          alCambiar={setIva}
        />
        {juntos.length + suyas.length > 1 && (
          <small>{`Se juntan ${enUnaFrase([
            juntos.length > 0 && contar(juntos.length, ['subgrupo', 'subgrupos']),
            suyas.length > 0 && contar(suyas.length, ['venta', 'ventas']),
          ])} en un subgrupo editable.`}</small>
        )}
        {suyas.length > 0 && (
          <small>
            Las ventas quedan saldadas como «Traspasada a cinta»; su deuda pasa al subgrupo destino.
          </small>
        )}
        {queda.iva > 0 && (
          <span>{`Subtotal ${formatearDinero(queda.total - queda.iva)} · IVA 16%: ${formatearDinero(queda.iva)}`}</span>
        )}
        <strong role="status" ref={falla ? aLaVista : undefined}>
          {falla || `Total ${formatearDinero(queda.total)}`}
        </strong>
      </div>
    </MarcoDialogo>
  )
})

/**
 * Settles when the dialog closes, whether something was joined or not; a caller can't tell which
 * from the promise.
 */
export const abrirFusion = (cinta: CintaCliente, cliente: Cliente, inicial = ''): Promise<void> =>
  abrirDialogo<void>(cerrar => (
    <DialogoFusion cinta={cinta} cliente={cliente} inicial={inicial} cerrar={cerrar} />
  ))
