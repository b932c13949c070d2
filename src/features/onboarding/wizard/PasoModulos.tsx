/*
 * Draws the step where the modules and the starter catalogue are adjusted before they are applied.
 * Ticks and switches go straight to the controller, which holds the choices, and `aplicar` is
 * called without arguments; only whether the extras are unfolded is kept here. The type of
 * business decides which cards appear and which modules are listed as recommended or extra. While
 * the controller is `ocupado`, the switches, the ticks and the way back are disabled.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { etiquetasPermisos } from '#features/settings/permisosModulo'
import { moduloListo } from '#nav/access/moduloListo'
import { type ModuloCatalogo, moduloActivo } from '#nav/access/modulos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { Boton } from '#ui/fields/Boton'
import { Casilla } from '#ui/fields/Casilla'
import { Interruptor } from '#ui/fields/Interruptor'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { Icono } from '#ui/text/Icono'
import { claveArticuloSugerido } from '../articulosSugeridos'
import { buscarGiro } from '../giros'
import { MODULOS_INCLUIDOS, modulosExtra, modulosRecomendados } from '../modulosAsistente'
import type { ControladorAsistente } from './ControladorAsistente'
import { CuerpoPaso, PiePaso } from './piezas'

/**
 * The product list scrolls by itself within 264 pixels. Its side margins of -14 undo the card's
 * side padding of 14, so that its top line runs from edge to edge; change one with the other.
 * `contentVisibility` spares the browser the rows out of sight, and 48 pixels stand in for the
 * height of a row that hasn't been drawn yet.
 */
const Tarjeta = styled('section')(({ theme: { palette } }) => ({
  padding: 14,
  borderRadius: 12,
  border: `1px solid ${palette.marca.contorno}`,
  background: palette.background.paper,
  '&.catalogo': { borderColor: palette.marca.acento, padding: '6px 14px' },
  '& h2': { margin: '0 0 8px', fontSize: 15, fontWeight: 700 },
  '& .fichas': { display: 'flex', flexWrap: 'wrap', gap: 6, margin: 0, padding: 0, listStyle: 'none' },
  '& .fichas li': {
    display: 'flex',
    alignItems: 'center',
    gap: 4,
    padding: '4px 10px 4px 7px',
    borderRadius: 20,
    background: palette.marca.suave,
    color: palette.marca.enSuave,
    fontSize: 13,
    fontWeight: 500,
  },
  '& .nota': { margin: '10px 0 0', fontSize: 13, color: palette.text.secondary },
  '& .cuenta': { display: 'flex', alignItems: 'center', gap: 6, fontSize: 13.5 },
  '& .cuenta output': { flex: 1, color: palette.text.secondary },
  '& .productos': {
    maxHeight: 264,
    margin: '0 -14px',
    padding: '0 14px',
    overflowY: 'auto',
    borderTop: `1px solid ${palette.divider}`,
  },
  '& .productos > *': { contentVisibility: 'auto', containIntrinsicSize: 'auto 48px' },
  '@media (min-width: 600px)': {
    '& .productos': { display: 'grid', gridTemplateColumns: '1fr 1fr', columnGap: 12 },
  },
}))

/**
 * The text itself is the React key, so no text may come twice in one list.
 */
const Fichas = ({ textos }: { textos: readonly string[] }) => (
  <ul className="fichas">
    {textos.map(texto => (
      <li key={texto}>
        <Icono nombre="check_rounded" tamano={16} />
        {texto}
      </li>
    ))}
  </ul>
)

/**
 * An observer of its own: the selection is read here and not in the step around it, so a tick
 * redraws this card without the rest of the step.
 */
const CatalogoInicial = observer(({ asistente }: { asistente: ControladorAsistente }) => {
  // `seleccion` is a set of article keys, so its size is the first number of the count: 12 keys
  // among 40 articles read «12 de 40 seleccionados». With the catalogue off or no articles at all,
  // only the switch remains. While more is being fetched, the articles found so far can already be
  // ticked.
  const { articulos, seleccion, catalogoActivo, catalogoCargando, ocupado } = asistente
  return (
    <Tarjeta className="catalogo">
      <Interruptor
        etiqueta="Catálogo inicial de productos"
        detalle="Marca los que quieras precargar (catálogo curado). Sin precios; también funciona sin internet."
        valor={catalogoActivo}
        alCambiar={asistente.alternarCatalogo}
        deshabilitado={ocupado}
      />
      {catalogoActivo && articulos.length > 0 && (
        <>
          <div className="cuenta">
            <output>
              {seleccion.size} de {articulos.length} seleccionados{catalogoCargando && ' · buscando más…'}
            </output>
            <Boton
              variante="texto"
              etiqueta="Todos"
              deshabilitado={ocupado}
              alPresionar={() => asistente.elegirTodos(true)}
            />
            <Boton
              variante="texto"
              etiqueta="Ninguno"
              deshabilitado={ocupado}
              alPresionar={() => asistente.elegirTodos(false)}
            />
          </div>
          <div className="productos">
            {articulos.map(articulo => {
              // The same key names the row for React and is looked up in the selection, so it has
              // to be derived just as the controller derives the keys it stores. `elegirArticulo`
              // takes the whole article instead.
              const clave = claveArticuloSugerido(articulo)
              return (
                <Casilla
                  key={clave}
                  etiqueta={articulo.nombre}
                  detalle={articulo.esServicio ? 'servicio' : articulo.unidad}
                  valor={seleccion.has(clave)}
                  alCambiar={elegido => asistente.elegirArticulo(articulo, elegido)}
                  deshabilitado={ocupado}
                />
              )
            })}
          </div>
        </>
      )}
    </Tarjeta>
  )
})

/** With what it starts. */
export const PasoModulos = observer(({ asistente }: { asistente: ControladorAsistente }) => {
  const { giro, elegidos, ocupado } = asistente
  // Folding the extras away loses nothing, because what was switched on is in the controller's
  // `elegidos`.
  const [conExtras, setConExtras] = useState(false)
  // Modules that `moduloListo` turns down are offered nowhere in this step. A list that ends up
  // empty takes its whole card or section with it.
  const listos = (modulos: readonly ModuloCatalogo[]) => modulos.filter(({ clave }) => moduloListo(clave))
  // These are shown as plain chips without a switch, since they come with the type of business;
  // only the extras below can be switched here.
  const recomendados = listos(modulosRecomendados(giro))
  const extras = listos(modulosExtra(giro))
  // For «otro» the catalogue card isn't drawn, so F3 is left out as well; the two conditions must
  // stay the same. `alternarCatalogo` and `aplicar` are handed over as bare functions, here and to
  // the fields, and so have to work without being called on the controller.
  useAtajos(11, [
    ...(giro === 'otro'
      ? []
      : [{ tecla: 'F3', accion: asistente.alternarCatalogo, etiqueta: 'Catálogo inicial' }]),
    { tecla: 'F2', accion: asistente.aplicar, etiqueta: 'Aplicar y continuar' },
  ])

  // Permissions are named only where a module has any: without labels, a recommended one adds no
  // sentence to the note, and an extra shows no «Pide».
  return (
    <>
      <CuerpoPaso>
        <header>
          <h1>Ajusta tus módulos y catálogo</h1>
          <p>Tu punto de venta base ya viene listo. Solo activa lo que necesites.</p>
        </header>
        {giro !== 'estacionamiento' && (
          <Tarjeta>
            <h2>Incluido en tu punto de venta</h2>
            <Fichas textos={MODULOS_INCLUIDOS} />
          </Tarjeta>
        )}
        {giro !== 'otro' && <CatalogoInicial asistente={asistente} />}
        {recomendados.length > 0 && (
          <Tarjeta>
            <h2>Recomendados para {buscarGiro(giro).titulo}</h2>
            <Fichas textos={recomendados.map(({ titulo }) => titulo)} />
            <p className="nota">
              Vienen con tu giro. Puedes apagarlos después en «Módulos».
              {recomendados.map(
                ({ clave, titulo }) =>
                  etiquetasPermisos(clave) && ` ${titulo} pide: ${etiquetasPermisos(clave)}.`,
              )}
            </p>
          </Tarjeta>
        )}
        {extras.length > 0 && (
          <SeccionPlegable
            titulo="Agregar extras opcionales"
            subtitulo="Solo pide permisos si enciendes un módulo que los use"
            icono="extension_outlined"
            expandida={conExtras}
            alAlternar={() => setConExtras(!conExtras)}
          >
            {extras.map(({ clave, titulo, icono }) => (
              <Interruptor
                key={clave}
                etiqueta={titulo}
                icono={icono}
                detalle={etiquetasPermisos(clave) && `Pide: ${etiquetasPermisos(clave)}`}
                valor={moduloActivo(elegidos, clave)}
                alCambiar={encendido => asistente.elegirModulo(clave, encendido)}
                deshabilitado={ocupado}
              />
            ))}
          </SeccionPlegable>
        )}
      </CuerpoPaso>
      <PiePaso>
        <Boton
          icono="arrow_back"
          etiqueta="Atrás"
          deshabilitado={ocupado}
          alPresionar={() => asistente.irAPaso(2)}
        />
        <Boton
          variante="relleno"
          icono="check"
          etiqueta={ocupado ? 'Preparando…' : 'Aplicar y continuar'}
          ocupado={ocupado}
          autoFocus
          alPresionar={asistente.aplicar}
        />
      </PiePaso>
    </>
  )
})
