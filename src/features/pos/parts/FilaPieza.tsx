import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { IVA_GENERAL, precioPagado } from '#business/document/totales'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { MarcaFit } from '#features/autoparts/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { marca } from '#nav/keyboard/marcas'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { formatearDinero } from '#ui/text/formato'
import type { PiezasVenta } from './PiezasVenta'

const REPOSO_MS = 150

interface PropsPieza {
  articulo: Articulo
  piezas: PiezasVenta
}

/** What a counter wants to know of an article found: whose is it, where does it lie, and does a part fit? */
export const DatosPieza = observer(({ articulo, piezas }: PropsPieza) => {
  const conGavetas = moduloEnUso('ubicacion_gavetas')
  const conFichas = piezas.activas || piezas.conDepositos || conGavetas
  const ficha = conFichas ? obtenerRefacciones().fichaDe(articulo) : undefined
  const { numero_parte = '', marca_pieza = '' } = ficha ?? {}
  const lugar = conGavetas && articulo.ubicacion.trim()
  return (
    <>
      {numero_parte && (
        <>
          {' · '}
          <strong style={{ whiteSpace: 'nowrap' }}>#{numero_parte}</strong>
        </>
      )}
      {marca_pieza && ` · ${marca_pieza}`}
      {lugar && ` · Gaveta: ${lugar}`}{' '}
      {piezas.esPieza(articulo) && <MarcaFit fit={piezas.busqueda.fit.de(articulo)} />}
    </>
  )
})

/** What can be done with it at once; a touch on its row tells more. */
export const BotonesPieza = observer(
  ({ articulo, piezas, alAgregar }: PropsPieza & { alAgregar: () => void }) => {
    const agotada = !articulo.esServicio && articulo.stock <= 0
    const [sustitutos, setSustitutos] = useState(0)
    useEffect(() => {
      // A car has thousands of parts: they are looked through once the typing rests.
      const contar = () => setSustitutos(agotada ? piezas.sustitutosDe(articulo).length : 0)
      const espera = setTimeout(contar, REPOSO_MS)
      return () => clearTimeout(espera)
    }, [agotada, articulo, piezas])
    return (
      <span>
        {sustitutos > 0 && (
          <Boton
            variante="texto"
            etiqueta={`Sustitutos (${sustitutos})`}
            alPresionar={() => piezas.abrirSustitutos(articulo)}
          />
        )}
        <BotonIcono icono="add" etiqueta="Agregar al documento" estilo="tonal" alPresionar={alAgregar} />
      </span>
    )
  },
)

const Deposito = styled('button')(({ theme: { palette } }) => ({
  padding: 0,
  color: palette.warning.main,
  textDecoration: 'underline',
  fontWeight: 600,
  whiteSpace: 'nowrap',
}))

const pagado = (deposito: number) =>
  formatearDinero(precioPagado({ precioUnitario: deposito, tasaIva: IVA_GENERAL }))

/** On its line of the ticket: a scanned part comes without its deposit, and the customer may have brought no old one. */
export const DepositoPendiente = observer(({ articulo, piezas }: PropsPieza) => {
  const deposito = piezas.depositoSinCobrar(articulo)
  if (deposito === 0) return null
  return (
    <>
      {' '}
      <Deposito
        type="button"
        title="El cliente no trae la pieza usada: cobrar su depósito"
        onClick={() => piezas.cobrarDeposito(articulo)}
        {...marca('boton', `Depósito de casco de ${articulo.nombre}`)}
      >
        Casco sin cobrar: {pagado(deposito)}
      </Deposito>
    </>
  )
})

/** In a shop that keeps no list of vehicles: a part with its deposit for the old one. */
export const BotonCasco = observer(({ articulo, piezas }: PropsPieza) => {
  const deposito = piezas.activas ? 0 : piezas.deposito(articulo)
  if (deposito === 0) return null
  return (
    <span>
      <Boton
        variante="texto"
        etiqueta={`+ Casco ${pagado(deposito)}`}
        alPresionar={() => piezas.agregarBuscado(articulo, { casco: true })}
      />
    </span>
  )
})
