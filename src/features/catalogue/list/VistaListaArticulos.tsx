import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { useAtajos } from '#nav/keyboard/AmbitoAtajos'
import { buscar } from '#registry'
import { Boton } from '#ui/campos/Boton'
import { Casilla } from '#ui/campos/Casilla'
import { BarraPaginacion } from '#ui/listas/BarraPaginacion'
import { ListaVirtual } from '#ui/listas/ListaVirtual'
import type { ManejoLista } from '#ui/listas/ManejoLista'
import { TarjetaEstadoVacio } from '#ui/listas/TarjetaEstadoVacio'
import { usePantallaAncha, usePantallaAngosta } from '#ui/pantalla'
import type { Articulo } from '../Articulo'
import { TAMANOS_PAGINA } from '../consultaLista'
import {
  abrirDetalleArticulo,
  abrirFormularioArticulo,
  ofrecerAltaPorCodigo,
  precargaDeTexto,
  resolverCodigoEscaneado,
} from '../puertas'
import { BarraBusqueda } from './BarraBusqueda'
import { BarraFiltros } from './BarraFiltros'
import { type ControladorListaArticulos, obtenerListaArticulos } from './ControladorListaArticulos'
import { FiltroBasculaPerecedero } from './FiltroBasculaPerecedero'
import { FiltroTallaColor } from './FiltroTallaColor'
import { PanelVistaPrevia } from './PanelVistaPrevia'
import { TarjetaArticulo } from './TarjetaArticulo'

const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr)',
  gap: 12,
  flex: '1 1 0',
  minHeight: 0,
  padding: '10px 12px 0',
  '&.ancha': { gridTemplateColumns: 'minmax(0, 3fr) minmax(300px, 1fr)', padding: '12px 16px 8px' },
  '& > .columna': { display: 'flex', flexDirection: 'column', gap: 8, minHeight: 0 },
  '& .sin-resultados': { display: 'grid', justifyItems: 'center' },
  '& .cargando': { padding: 32, textAlign: 'center', color: palette.text.secondary },
  '& .eliminar': {
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    padding: '2px 12px 2px 14px',
    borderRadius: 14,
    backgroundColor: palette.marca.errorSuave,
    color: palette.marca.enErrorSuave,
    '& > .pagina': { flex: 1 },
  },
}))

interface PropsVista {
  /** In the shell, which draws the bar above it. */
  embebida?: boolean
}

/** The catalogue: search, filters, products and, where there is room, the chosen one beside them. */
export const VistaListaArticulos = observer(({ embebida = false }: PropsVista) => {
  const lista = obtenerListaArticulos()
  const ancha = usePantallaAncha()
  const angosta = usePantallaAngosta()
  const resultados = useRef<ManejoLista>(null)
  const compacta = angosta && buscar('PreferenciasApp').vistaCompacta
  useAtajos(
    10,
    puedeEditarArticulos()
      ? [
          { tecla: 'F4', accion: () => abrirFormularioArticulo(), etiqueta: 'Nuevo artículo' },
          {
            tecla: 'n',
            ctrl: true,
            accion: () => abrirFormularioArticulo(),
            etiqueta: 'Nuevo artículo',
            enBarra: false,
          },
        ]
      : [],
    { titulo: 'Productos', activo: lista.modo !== 'eliminar' },
  )
  useEffect(() => () => lista.cerrarSugerencias(), [lista])

  const abrir = (articulo: Articulo) => {
    if (lista.modo === 'eliminar') return lista.marcas.alternar(articulo)
    lista.elegir(articulo)
    if (lista.modo === 'editar') return abrirFormularioArticulo({ articulo })
    if (!ancha) return abrirDetalleArticulo(articulo)
  }

  /** Enter. A whole code is one product, and whoever scanned it wants to see that one. */
  const enviar = async (texto: string) => {
    lista.buscarTexto(texto)
    const { tipo, articulos } = resolverCodigoEscaneado(texto)
    if ((tipo === 'barras' || tipo === 'clave') && articulos.length === 1) return abrir(articulos[0]!)
    if (lista.visibles.length === 0 && /^\d{6,}$/.test(texto.trim())) await ofrecerAltaPorCodigo(texto.trim())
  }

  const { pagina, paginas } = { pagina: lista.paginaActual, paginas: lista.paginas }
  return (
    <Marco className={ancha ? 'ancha' : undefined}>
      <div className="columna">
        <BarraBusqueda
          lista={lista}
          resultados={resultados}
          angosta={angosta}
          ancha={ancha}
          conAlta={embebida}
          alEnviar={enviar}
        />
        <BarraFiltros lista={lista} ancha={ancha} />
        {moduloEnUso('variantes') && (
          <FiltroTallaColor talla={lista.talla} color={lista.color} alCambiar={lista.fijarFiltroVariante} />
        )}
        {moduloEnUso('precios_dia') && (
          <FiltroBasculaPerecedero
            bascula={lista.soloBascula}
            perecedero={lista.soloPerecedero}
            alCambiar={lista.fijarFiltroFrescos}
          />
        )}
        {lista.modo === 'eliminar' && <BarraEliminar lista={lista} />}
        {lista.cargando ? (
          <p className="cargando">Leyendo el catálogo…</p>
        ) : (
          <ListaVirtual
            ref={resultados}
            etiqueta="Artículos"
            elementos={lista.enPagina}
            clave={articulo => articulo.idUuid}
            nombre={articulo => articulo.nombre}
            dibujar={articulo => (
              <TarjetaArticulo
                articulo={articulo}
                lista={lista}
                angosta={angosta}
                compacta={compacta}
                elegida={ancha && lista.elegido === articulo}
              />
            )}
            alto={compacta ? 64 : angosta ? 84 : 70}
            separacion={6}
            alAbrir={abrir}
            reiniciarCon={`${lista.consulta}|${pagina}|${lista.orden}|${lista.filtroStock}|${lista.departamento}`}
            vacio={<SinArticulos lista={lista} />}
          />
        )}
        <BarraPaginacion
          pagina={pagina}
          paginas={paginas}
          alAnterior={() => lista.irAPagina(pagina - 1)}
          alSiguiente={() => lista.irAPagina(pagina + 1)}
          tamanos={TAMANOS_PAGINA}
          tamano={lista.tamanoPagina}
          alCambiarTamano={lista.cambiarTamanoPagina}
          texto={`${lista.visibles.length} art.`}
        />
      </div>
      {ancha && <PanelVistaPrevia lista={lista} />}
    </Marco>
  )
})

const BarraEliminar = observer(({ lista }: { lista: ControladorListaArticulos }) => (
  <div className="eliminar">
    <div className="pagina">
      <Casilla
        etiqueta={lista.marcas.pagina === 'todo' ? 'Deseleccionar página' : 'Seleccionar todos'}
        valor={lista.marcas.pagina === 'todo'}
        parcial={lista.marcas.pagina === 'parte'}
        deshabilitado={lista.enPagina.length === 0}
        alCambiar={lista.marcas.alternarPagina}
      />
    </div>
    {lista.marcas.uuids.size > 0 && <strong>{lista.marcas.uuids.size}</strong>}
    <Boton
      etiqueta="Eliminar"
      icono="delete_outline"
      variante="relleno"
      destructivo
      ocupado={lista.marcas.eliminando}
      deshabilitado={lista.marcas.uuids.size === 0}
      alPresionar={lista.marcas.eliminar}
    />
  </div>
))

/** Why there is nothing to see, and the way out. */
const SinArticulos = observer(({ lista }: { lista: ControladorListaArticulos }) => {
  const falla = buscar('ListaArticulos').falla
  if (falla)
    return <TarjetaEstadoVacio icono="error_outline" titulo="No se pudo leer el catálogo" mensaje={falla} />
  const buscando = lista.consulta.trim() !== ''
  if (buscando && lista.etiquetas.size > 0) {
    return (
      <TarjetaEstadoVacio
        icono="label_off_outlined"
        titulo="Sin resultados"
        mensaje="Ningún artículo coincide con la búsqueda y las etiquetas a la vez."
        textoBoton="Quitar etiquetas"
        alPulsar={lista.quitarEtiquetas}
      />
    )
  }
  const puedeAgregar = puedeEditarArticulos()
  if (lista.filtrosActivos.length > 0) {
    return (
      <div className="sin-resultados">
        <TarjetaEstadoVacio
          icono="search_off"
          titulo="Sin resultados"
          mensaje="No hay resultados con los criterios actuales."
          textoBoton="Limpiar filtros"
          iconoBoton="filter_alt_off_outlined"
          alPulsar={lista.limpiarFiltros}
        />
        {buscando && puedeAgregar && (
          <Boton
            icono="add"
            etiqueta={`Agregar «${lista.consulta.trim()}»`}
            alPresionar={() => void abrirFormularioArticulo({ precarga: precargaDeTexto(lista.consulta) })}
          />
        )}
      </div>
    )
  }
  return (
    <TarjetaEstadoVacio
      icono="inventory_2_outlined"
      titulo="Catálogo vacío"
      mensaje="Aún no hay artículos en el catálogo."
      textoBoton={puedeAgregar ? 'Agregar artículo' : undefined}
      iconoBoton="add"
      alPulsar={() => void abrirFormularioArticulo()}
    />
  )
})
