/*
 * Draws the card of the step that a tour is at and hands what the user does back to the
 * controller. Everything shown is read from the observed controller, so moving on, skipping or
 * ticking the box there redraws the card. The buttons, the Alt keys and Escape end in the same few
 * controller methods, which are bound to it and can be passed bare. The props only choose the
 * form: free beside the control, docked at the foot, or one short row when another page is in
 * front.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { agregarProductoLibre } from '#features/pos/agregarProductoLibre'
import { obtenerControladorVenta } from '#features/pos/puertas'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { Casilla } from '#ui/fields/Casilla'
import { enUnRenglon } from '#ui/text/recorte'
import type { ControladorRecorridos } from './ControladorRecorridos'
import { Puntos } from './Puntos'

/**
 * The card scrolls within itself once it is taller than the screen, so its buttons can still be
 * reached. The auto margin on the first button pushes "Omitir" to the left and the rest to the
 * right. The docked layout leaves out .lejos, so a far card stays one row even at the foot.
 */
const Tarjeta = styled('section')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 8,
  boxSizing: 'border-box',
  padding: '14px 16px 10px',
  borderRadius: 18,
  border: `1px solid ${palette.marca.acento}`,
  background: palette.marca.dialogo,
  boxShadow: '0 10px 28px #0006',
  maxHeight: 'calc(100dvh - 28px)',
  overflowY: 'auto',
  '& header': { display: 'flex', alignItems: 'center', gap: 10, color: palette.primary.main },
  '& header > b': { flex: 1, minWidth: 0 },
  '& header > small': {
    padding: '2px 9px',
    borderRadius: 12,
    background: palette.marca.suave,
    color: palette.marca.enSuave,
    whiteSpace: 'nowrap',
  },
  '& .que': { display: 'grid', gap: 6 },
  '& h3': { margin: 0, fontSize: 16 },
  '& p': { margin: 0, fontSize: 14.5, lineHeight: 1.4 },
  '& .botones': { display: 'flex', alignItems: 'center', gap: 6 },
  '& .botones > :first-of-type': { marginRight: 'auto' },
  '& .teclas': { color: palette.text.secondary, textAlign: 'right' },
  '& .sin-productos': {
    display: 'flex',
    flexWrap: 'wrap',
    gap: 8,
    alignItems: 'center',
    padding: 10,
    borderRadius: 10,
    background: palette.marca.campo,
    fontSize: 14,
  },
  '&.lejos': { display: 'flex', alignItems: 'center', padding: '4px 6px 4px 14px', gap: 6 },
  '&.lejos h3': {
    flex: 1,
    fontSize: 14.5,
    ...enUnRenglon,
  },
  // As wide as the screen, and no higher than it has to be.
  '&.acoplada': {
    borderWidth: '1px 0 0',
    borderRadius: 0,
    boxShadow: 'none',
    paddingBottom: 'calc(6px + env(safe-area-inset-bottom, 0px))',
  },
  '&.acoplada:not(.lejos)': {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: '4px 16px',
    paddingTop: 8,
    '& > .que': {
      flex: '1 1 280px',
      display: 'grid',
      gridTemplateColumns: '1fr auto',
      alignItems: 'baseline',
      columnGap: 12,
    },
    // The only place where the count stands here.
    '& > .que > small': { fontSize: 13, color: palette.text.secondary },
    '& > .que > p': { gridColumn: '1 / -1' },
    '& > .botones': { marginLeft: 'auto' },
    '& > header, & > .puntos, & > .teclas': { display: 'none' },
    '& > .sin-productos': { padding: '4px 10px' },
  },
}))

/** A shop without products can still make its first sale. */
const SinProductos = observer(({ recorridos }: { recorridos: ControladorRecorridos }) => {
  // The list of articles is asked for only on this one step, as the test of the key comes first.
  if (recorridos.paso?.clave !== 'agregar_producto' || buscar('ListaArticulos').todos.length > 0) return null
  // "Siguiente" brings the card here before the page of the till has come.
  const caja = obtenerControladorVenta()
  // conPausa hides the card for as long as the promise of the action is pending, so each arrow has
  // to return what it calls. Without that the card would come back in front of the window just
  // opened.
  return (
    <div className="sin-productos">
      ¿Aún no tienes productos?
      <Boton
        variante="tonal"
        etiqueta="Concepto rápido"
        alPresionar={() => recorridos.conPausa(() => agregarProductoLibre(caja))}
      />
      <Boton
        variante="tonal"
        etiqueta="Crear producto"
        alPresionar={() => recorridos.conPausa(() => caja.buscador.crearArticulo())}
      />
    </div>
  )
})

interface PropsTarjeta {
  recorridos: ControladorRecorridos
  /** In a strip of its own at the foot of the page. */
  acoplada: boolean
  /**
   * Counts for the full card only; the short row offers "Ir ahí" whatever this says.
   */
  conIrAhi: boolean
  /** The page in front is none of the tour's. */
  lejos: boolean
}

/** What to do now, beside the control that does it. */
export const TarjetaPasoRecorrido = observer(({ recorridos, acoplada, conIrAhi, lejos }: PropsTarjeta) => {
  const { recorrido, paso, indice, esUltimo, automatico, noMostrarMas } = recorridos
  // The cursor stays where the step needs it: the card is a long way off by Tab.
  const siempre = { alt: true, alEscribir: true, enBarra: false }
  // On the last step Alt+S ends the tour, as "Listo" does. Alt+O follows the tick box: with
  // noMostrarMas set the tour counts as seen, otherwise one that began by itself is noted as
  // skipped and may come once more.
  useAtajos(
    31,
    [
      { tecla: 's', accion: recorridos.siguiente, etiqueta: 'Siguiente paso', ...siempre },
      { tecla: 'o', accion: recorridos.omitir, etiqueta: 'Omitir', ...siempre },
    ],
    { titulo: 'Recorrido' },
  )
  // Escape ends the tour before it leaves the page that is being explained …
  useEffect(() => {
    // On a page that isn't the tour's, Escape keeps the meaning it has there.
    if (lejos) return
    teclado.ganchos.quitarDeEncima = recorridos.omitir
    // The hook is a single slot outside React. Left filled, it would go on calling omitir after
    // the card has gone or the user has moved to another page.
    return () => {
      teclado.ganchos.quitarDeEncima = undefined
    }
  }, [recorridos, lejos])
  // … and in the card before it closes the window behind it.
  useAtajos(
    31,
    [{ tecla: 'Escape', accion: recorridos.omitir, etiqueta: 'Omitir', alEscribir: true, enBarra: false }],
    {
      activo: recorridos.conFoco,
    },
  )
  // Has to stay below the hooks: React needs the same ones in the same order at each render, also
  // when there is no tour.
  if (!recorrido || !paso) return null
  // Focus and blur bubble in React, so these hear of every button inside the card. Going from one
  // button to the next sets conFoco to false and then to true again. Ending the tour clears it
  // too, in soltar.
  const foco = {
    onFocus: () => recorridos.fijarFoco(true),
    onBlur: () => recorridos.fijarFoco(false),
    role: 'region',
    'aria-label': recorrido.titulo,
  }
  // With both flags this gives "acoplada lejos", with none an empty string.
  const clases = [acoplada && 'acoplada', lejos && 'lejos'].filter(Boolean).join(' ')
  // There is no "Siguiente" here, since the step can't be seen from this page, though Alt+S still
  // moves on. "Ir ahí" opens the page of the step, or the route of the tour where the step names
  // none.
  if (lejos)
    return (
      <Tarjeta {...foco} className={clases}>
        <h3>{paso.titulo}</h3>
        <Boton variante="texto" etiqueta="Omitir" alPresionar={recorridos.omitir} />
        <Boton variante="texto" etiqueta="Ir ahí" alPresionar={recorridos.irAhi} />
      </Tarjeta>
    )
  const { length } = recorrido.pasos
  // The index starts at zero: index 0 of 4 steps reads "Paso 1 de 4". It is written in two places
  // because the docked form hides the header.
  const cuenta = `Paso ${indice + 1} de ${length}`
  // The tick box comes only with tours that began by themselves. Its value matters to omitir
  // alone: finishing with "Listo" marks the tour as seen either way.
  return (
    <Tarjeta {...foco} className={clases}>
      <header>
        <b>{recorrido.titulo}</b>
        <small>{cuenta}</small>
      </header>
      <Puntos total={length} actual={indice} />
      <div className="que">
        <h3>{paso.titulo}</h3>
        {acoplada && <small>{cuenta}</small>}
        <p>{paso.cuerpo}</p>
      </div>
      <SinProductos recorridos={recorridos} />
      {automatico && (
        <Casilla etiqueta="Ya no mostrar más" valor={noMostrarMas} alCambiar={recorridos.fijarNoMostrarMas} />
      )}
      <div className="botones">
        <Boton variante="texto" etiqueta="Omitir" alPresionar={recorridos.omitir} />
        {conIrAhi && <Boton variante="texto" etiqueta="Ir ahí" alPresionar={recorridos.irAhi} />}
        <Boton
          variante="relleno"
          etiqueta={esUltimo ? 'Listo' : 'Siguiente'}
          alPresionar={recorridos.siguiente}
        />
      </div>
      {teclado.hayTeclado && (
        <small className="teclas">
          <kbd>Alt+O</kbd> Omitir · <kbd>Alt+S</kbd> {esUltimo ? 'Listo' : 'Siguiente'}
        </small>
      )}
    </Tarjeta>
  )
})
