/*
 * Builds a filtered list over the catalogue, switches it to marking and shows it full screen;
 * pressing the action closes the dialog with what was marked, which becomes the result of the
 * promise.
 */
import { styled } from '@mui/material/styles'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { buscar } from '#registry'
import { mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PanelLista } from '#ui/lists/PanelLista'
import { buscarEscrito } from '../search/buscarEscrito'

const Marco = styled('div')({ display: 'flex', flex: '1 1 0', minHeight: 0, padding: '8px 16px 0' })

interface Opciones {
  titulo: string
  pista: string
  /** What is done with those that are marked. */
  accion: { icono: string; etiqueta: string }
  /**
   * Applied twice: by the list, and by hand to what a typed search finds.
   */
  entra: (articulo: Articulo) => boolean
}

/** Several products of the catalogue, marked in a list; nothing when the user leaves it. */
export function elegirVariosArticulos({
  titulo,
  pista,
  accion,
  entra,
}: Opciones): Promise<readonly Articulo[] | undefined> {
  const lista = new ListaFiltrada<Articulo>({
    fuente: () => buscar('ListaArticulos'),
    entra,
    texto: () => [],
    hallar: (todos, busqueda) => (busqueda.trim() ? buscarEscrito(busqueda).articulos.filter(entra) : todos),
    marcasPorVez: 50,
  })
  // Set before the dialog is drawn, as its one action works on marked rows.
  lista.fijarMarcando(true)
  return mostrarModalPantallaCompleta<readonly Articulo[]>(titulo, cerrar => (
    <Marco>
      <PanelLista
        lista={lista}
        registros={['producto', 'productos']}
        pista={pista}
        nombre={({ nombre }) => nombre}
        dibujar={producto => (
          <FilaLista
            inicio={<RetratoArticulo comoSigno articulo={producto} lado={32} />}
            titulo={producto.nombre}
            datos={[claveDePieza(producto), producto.sku, producto.nombreDepartamento]}
          />
        )}
        accionesMarcados={[{ ...accion, alPresionar: cerrar }]}
        vacio={{ mensaje: 'No hay productos disponibles' }}
      />
    </Marco>
  ))
}
