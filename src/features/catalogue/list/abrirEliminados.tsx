/*
 * Shows the deleted products full screen, ready to be marked and recovered. They are loaded once,
 * before the dialog opens, and a ListaFiltrada over that fixed array handles searching and
 * marking. Recovering is left to recuperarArticulos, which also reports failures and repeated
 * codes.
 */
import { styled } from '@mui/material/styles'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { precioHoy } from '#business/price/precioHoy'
import { mostrarModalPantallaCompleta } from '#ui/dialogs/dialogos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PanelLista } from '#ui/lists/PanelLista'
import { formatearDinero } from '#ui/text/formato'
import { obtenerServicioArticulos, recuperado } from '../ServicioArticulos'
import { recuperarArticulos } from './eliminarArticulos'

const Marco = styled('div')({ display: 'flex', flex: '1 1 0', minHeight: 0, padding: '8px 16px 0' })

/** What was deleted, the last one first, to mark and to bring back. */
export async function abrirEliminados(): Promise<void> {
  // Awaited first, so the list never opens half filled; if loading fails, the error goes to the
  // caller and no dialog appears.
  const eliminados = await obtenerServicioArticulos().eliminados()
  const lista = new ListaFiltrada<Articulo>({
    // Returns the same array each time. Recovered products stay in it, and it is `entra` that
    // keeps them out.
    fuente: () => eliminados,
    entra: articulo => !recuperado(articulo),
    texto: a => [a.nombre, a.sku, a.codigoBarras, a.nombreDepartamento],
  })
  // Marking is on from the start, because the one action here works on marked products and the
  // rows have no opening of their own.
  lista.fijarMarcando(true)
  await mostrarModalPantallaCompleta('Artículos eliminados', () => (
    <Marco>
      <PanelLista
        lista={lista}
        registros={['artículo', 'artículos']}
        pista="Buscar por nombre, SKU o código"
        nombre={articulo => articulo.nombre}
        dibujar={articulo => (
          <FilaLista
            inicio={<RetratoArticulo comoSigno articulo={articulo} lado={32} />}
            titulo={articulo.nombre}
            datos={[articulo.sku, articulo.codigoBarras]}
            cifra={formatearDinero(precioHoy(articulo).pagado)}
          />
        )}
        accionesMarcados={[
          { icono: 'restore_from_trash', etiqueta: 'Recuperar', alPresionar: recuperarArticulos },
        ]}
        vacio={{ icono: 'delete_outline', titulo: 'Nada eliminado', mensaje: 'Aquí estará lo que elimines.' }}
      />
    </Marco>
  ))
}
