/*
 * Shows a supplier's list held against the catalogue: the controls, a summary of the reading, the
 * choice of columns, the progress and the rows to mark. The state comes from listaAbierta and
 * outlives the page; the components observe it and hand its bound methods to fields and keys.
 * Marked rows are taken over through c.aplicar, by F2 or by the button of the marks.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { CampoNumero } from '#ui/fields/CampoNumero'
import { Interruptor } from '#ui/fields/Interruptor'
import { BotonesLista } from '#ui/files/BotonesLista'
import { ColumnasDelArchivo } from '#ui/files/ColumnasDelArchivo'
import { usePegarLista } from '#ui/files/usePegarLista'
import { AreaLista } from '#ui/lists/AreaLista'
import { FilaLista } from '#ui/lists/FilaLista'
import { PanelLista } from '#ui/lists/PanelLista'
import { compararNombres } from '#ui/text/compararNombres'
import { formatearCosto } from '#ui/text/formatearCosto'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { type CruceCosto, cambiaCosto, cambiaPrecio, variacionPorcentual } from './cruzarLista'
import { listaAbierta } from './EstadoCatalogoMasivo'

/**
 * The choice of columns scrolls within 60 % of the height, so a file with many columns still
 * leaves room for the rows.
 */
const Marco = styled(AreaLista)(({ theme: { palette } }) => ({
  gap: 8,
  '& .lista': { display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: '8px 12px' },
  '& .margen': { width: 190 },
  '& .columnas': { flexShrink: 0, maxHeight: '60%', overflowY: 'auto' },
  '& p': { margin: 0, fontSize: 13.5, color: palette.text.secondary },
}))

/**
 * Only the plus is added here, as a negative number brings its own sign: 12 reads '+12 %', -8
 * reads '-8 %', and 0 reads '+0 %'.
 */
const conSigno = (variacion: number) => `${variacion < 0 ? '' : '+'}${formatearCantidad(variacion)} %`

const Fila = observer(({ cruce }: { cruce: CruceCosto }) => {
  const { articulo, codigo, costoAnterior, costoNuevo, precioAnterior, precioSugerido, piezas } = cruce
  const { enLista, dudosa, otros } = cruce
  // A part without an earlier cost has nothing to be compared with, so neither a percentage nor
  // the former cost is shown for it.
  const cambia = costoAnterior > 0 && cambiaCosto(cruce)
  // From 100 to 120 the new cost is followed by '+20 %'. The former cost is added only where
  // seVeCosto allows it; entries that are false are filtered out before joining.
  const costo = [
    `Costo ${formatearCosto(costoNuevo)}${cambia ? ` (${conSigno(variacionPorcentual(cruce))})` : ''}`,
    cambia && seVeCosto() && `antes ${formatearCosto(costoAnterior)}`,
    'sin IVA',
  ]
  // A product may have no sheet, or one without a purchase unit; the text then says 'empaque'.
  // With 12 pieces and the unit 'CAJA' it reads 'entre 12 por caja'.
  const { unidad_compra = '' } = obtenerRefacciones().fichaDe(articulo) ?? {}
  // A false entry stands for a line that doesn't apply. The doubt whether it is the same part
  // comes first, as the other figures hang on it.
  const datos = [
    dudosa && '¿Es la misma pieza?',
    costo.filter(Boolean).join(', '),
    // By it one notices that another part is meant.
    enLista && compararNombres(enLista, articulo.nombre) !== 0 && `En la lista: ${enLista}`,
    ...otros.map(
      ({ etiqueta, antes, ahora }) => `${etiqueta} ${formatearDinero(antes)} → ${formatearDinero(ahora)}`,
    ),
    piezas !== 1 && `entre ${formatearCantidad(piezas)} por ${unidad_compra.toLowerCase() || 'empaque'}`,
  ]
  // The tone follows the price and not the cost: with 200 today, a suggested 180 is drawn as
  // 'error', 220 as 'aviso', and an unchanged price as 'normal'.
  return (
    <FilaLista
      titulo={`${codigo} · ${articulo.nombre}`}
      datos={datos}
      cifra={formatearDinero(precioSugerido)}
      estado={cambiaPrecio(cruce) ? `Hoy ${formatearDinero(precioAnterior)} c/IVA` : 'c/IVA, como hoy'}
      tono={!cambiaPrecio(cruce) ? 'normal' : precioSugerido < precioAnterior ? 'error' : 'aviso'}
    />
  )
})

/** Where the list comes from, and how its costs are read. */
const Mandos = observer(({ de: c }: { de: ReturnType<typeof listaAbierta> }) => (
  <div className="lista">
    <BotonesLista de={c} etiqueta="Elegir archivo" leida={!c.lista.sinNada} sePega>
      <div className="margen">
        <CampoNumero
          etiqueta="Margen mín. % del costo"
          valor={c.margenMinimo}
          alCambiar={c.fijarMargen}
          compacto
        />
      </div>
      {!c.deFactura && (
        <Interruptor etiqueta="La lista trae IVA" valor={c.conIva} alCambiar={c.fijarConIva} />
      )}
    </BotonesLista>
  </div>
))

/** What a supplier's new prices mean for the shop's own, to be taken over row by row. */
export const PanelMayorista = observer(() => {
  const c = useControlador('EstadoCatalogoMasivo', listaAbierta)
  const { progreso, ocupado, lectura, lista } = c
  // Shared by the F2 key and the action for marked rows, so both bear the same words.
  const tomar = { etiqueta: 'Tomar costo y precio', icono: 'price_change_outlined' }
  // Rows are marked all the time here: the bar shows these keys beside those of the marks.
  useAtajos(11, [
    { tecla: 'F3', accion: c.elegirArchivo, etiqueta: 'Elegir archivo' },
    ...(lista.marcadas.length && !ocupado
      ? [{ tecla: 'F2', accion: () => c.aplicar(lista.marcadas), etiqueta: tomar.etiqueta }]
      : []),
  ])
  // Text pasted on the page goes the same way as a chosen file, and is likewise ignored while the
  // state is busy.
  usePegarLista(c.leerTexto)
  // The name is empty until a first reading has succeeded, so no summary stands there before. The
  // choice of columns appears only for a reading that brings columnas.
  return (
    <Marco>
      <Mandos de={c} />
      {c.nombre && (
        <p role="status">
          {c.nombre}: {c.resumen}
        </p>
      )}
      {lectura.columnas && (
        <div className="columnas">
          <ColumnasDelArchivo lectura={lectura} ocupado={ocupado} alElegir={c.usarColumna} />
        </div>
      )}
      {ocupado && (
        <>
          <BarraAvance etiqueta="Avance" fraccion={progreso?.fraccion || undefined} />
          <p role="status">{progreso?.mensaje ?? 'Leyendo la lista…'} Puedes seguir vendiendo.</p>
        </>
      )}
      <PanelLista
        lista={lista}
        registros={['pieza', 'piezas']}
        pista="Buscar en la lista por número o nombre"
        nombre={({ articulo }) => articulo.nombre}
        // A tap marks the row: what it costs by now, and what it is called elsewhere, can be read nowhere else.
        completas
        dibujar={cruce => <Fila cruce={cruce} />}
        filtrosAlMarcar
        accionesMarcados={[
          {
            ...tomar,
            alPresionar: c.aplicar,
            // trabajar turns a second job away but doesn't look at leyendo, so taking rows over
            // during a reading is held back here, and for F2 by the condition on its key.
            puede: () => !ocupado,
          },
        ]}
        vacio={{
          icono: 'price_change_outlined',
          titulo: 'Sin cruces todavía',
          mensaje:
            'Elige la lista de tu mayorista (Excel o CSV) o el XML de una factura de compra, o pégala aquí: verás qué costos cambian y a cuánto conviene vender.',
        }}
      />
    </Marco>
  )
})
