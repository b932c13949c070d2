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
import { formatearDinero } from '#ui/text/formato'
import { mismoNombre } from '../ListaSubgrupos'
import { type CintaCliente, etiquetaNota, fallaDeNombre } from './CintaCliente'
import { fusionar, type Subgrupo, seFusiona } from './subgrupos'

interface PropsFusion {
  cinta: CintaCliente
  cliente: Cliente
  /** What somebody began with. */
  inicial: string
  cerrar: () => void
}

const NUEVO = ''

interface PropsMarcar {
  cinta: CintaCliente
  marcados: ReadonlySet<string>
  alMarcar: (clave: string, si: boolean) => void
}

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

/** Subgroups and notes that become one subgroup; notes alone may become one note instead. */
const DialogoFusion = observer(({ cinta, cliente, inicial, cerrar }: PropsFusion) => {
  const [marcados, setMarcados] = useState<ReadonlySet<string>>(() => {
    // What can't be joined couldn't be left out again either.
    const nota = cinta.notas.find(una => etiquetaNota(una) === inicial)
    const cabe = nota ? seFusiona(nota) : cinta.abiertos.some(uno => uno.nombre === inicial)
    return new Set(cabe ? [inicial] : [])
  })
  const [elegido, setElegido] = useState<string>()
  const [nombre, setNombre] = useState('')
  const [falla, setFalla] = useState('')
  const { abiertos: subgrupos, notas } = cinta
  const suyos: readonly Subgrupo[] = subgrupos.filter(uno => marcados.has(uno.nombre))
  const suyas: readonly ResumenVenta[] = notas.filter(nota => marcados.has(etiquetaNota(nota)))
  const destino = elegido ?? suyos[0]?.nombre ?? subgrupos[0]?.nombre ?? NUEVO
  const total = redondear2(
    suyos.reduce((suma, uno) => suma + uno.total, 0) +
      suyas.reduce((suma, { saldoPendiente }) => suma + saldoPendiente, 0),
  )
  const conIva = suyos.find(({ iva }) => iva > 0)
  const empiezaConIva = conIva && !subgrupos.find(uno => uno.nombre === destino)?.conIva
  const marcar = (clave: string, si: boolean) => {
    setFalla('')
    setMarcados(antes => new Set(si ? [...antes, clave] : [...antes].filter(uno => uno !== clave)))
  }
  const aceptar = async () => {
    // A new name may be that of one that is there.
    const hay = destino || subgrupos.find(uno => mismoNombre(uno.nombre, nombre))?.nombre
    // Where it goes is the second one; a note can become a subgroup by itself.
    const cuantos = new Set(hay ? [...marcados, hay] : marcados).size
    if (!suyas.length && cuantos < 2) return setFalla('Selecciona al menos dos elementos')
    const grupo = hay || nombre.trim()
    const mal = grupo ? !hay && fallaDeNombre(grupo) : 'Escribe el nombre del subgrupo destino'
    if (mal) return setFalla(mal)
    try {
      await fusionar(cliente, { subgrupos: suyos, notas: suyas }, grupo)
    } catch (error) {
      return avisoError(mensajeDeError(error), { titulo: 'Fusionar', error })
    }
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
          alCambiar={setElegido}
        />
        {destino === NUEVO && (
          <CampoTexto etiqueta="Nombre del subgrupo" valor={nombre} alCambiar={setNombre} maximo={80} />
        )}
        {suyas.length > 0 && (
          <small>
            Las ventas quedan saldadas como «Traspasada a cinta»; su deuda pasa al subgrupo destino.
          </small>
        )}
        {empiezaConIva && (
          <small>{`A lo que se anote después se le sumará el IVA, como en «${conIva.nombre}».`}</small>
        )}
        <strong role="status">{falla || `Total ${formatearDinero(total)}`}</strong>
      </div>
    </MarcoDialogo>
  )
})

export const abrirFusion = (cinta: CintaCliente, cliente: Cliente, inicial = ''): Promise<void> =>
  abrirDialogo<void>(cerrar => (
    <DialogoFusion cinta={cinta} cliente={cliente} inicial={inicial} cerrar={cerrar} />
  ))
