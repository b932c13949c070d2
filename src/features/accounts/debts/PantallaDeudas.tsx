import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { exportarLista } from '#features/documents/puertas'
import { abrirRuta } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { formatearDinero } from '#ui/text/formato'
import { abrirPagoDeuda, elegirTitular } from './dialogosDeuda'
import { leerTitulares, obtenerAcreedores, type Titular } from './ListaAcreedores'

const tipoDe = ({ esProveedor }: Titular) => (esProveedor ? 'Proveedor' : 'Otro')

const hacerLista = () =>
  new ListaFiltrada<Titular>({
    fuente: () => {
      const [proveedores, acreedores] = [buscar('ListaProveedores'), obtenerAcreedores()]
      return {
        todos: leerTitulares(),
        cargada: proveedores.cargada && acreedores.cargada,
        falla: proveedores.falla ?? acreedores.falla,
      }
    },
    texto: ({ nombre, telefono }) => [nombre, telefono],
    ordenes: {
      saldo: { etiqueta: 'Mayor saldo', por: ({ deuda }) => deuda, descendente: true },
      nombre: { etiqueta: 'Nombre', por: ({ nombre }) => nombre },
    },
    filtros: [
      { clave: 'todos', grupo: 'tipo', etiqueta: 'Todos' },
      { clave: 'proveedores', grupo: 'tipo', etiqueta: 'Proveedores', pasa: uno => uno.esProveedor },
      { clave: 'otros', grupo: 'tipo', etiqueta: 'Otros', pasa: uno => !uno.esProveedor },
    ],
  })

async function abonar(titular: Titular): Promise<void> {
  if (titular.deuda <= 0.009) return mostrarAviso('Deudas', `No hay saldo pendiente con ${titular.nombre}`)
  if (await abrirPagoDeuda(titular)) avisarHecho('Abono registrado')
}

async function agregarDeuda(): Promise<void> {
  const titular = await elegirTitular()
  if (titular) await abrirRuta('/deudas/cinta', { consulta: { id: titular.idUuid } })
}

/** Whom the shop owes, and how much. */
export default observer(function PantallaDeudas() {
  const [lista] = useState(hacerLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Deudas"
      icono="account_balance_wallet_outlined"
      registros={['cuenta', 'cuentas']}
      pista="Buscar por nombre o teléfono"
      alta={{ etiqueta: 'Agregar deuda', alPresionar: agregarDeuda }}
      acciones={exportarLista(lista, {
        titulo: 'Relación de deudas por pagar',
        nombreArchivo: 'deudas_por_pagar',
        columnas: [
          { clave: 'nombre', etiqueta: 'A quién', ancho: 3 },
          { clave: 'tipo', etiqueta: 'Tipo', valor: tipoDe },
          { clave: 'telefono', etiqueta: 'Teléfono', ancho: 1.2 },
          { clave: 'deuda', etiqueta: 'Saldo', formato: 'moneda', ancho: 1.2, suma: true },
        ],
      })}
      nombre={({ nombre }) => nombre}
      dibujar={titular => (
        <FilaLista
          icono={titular.esProveedor ? 'local_shipping_outlined' : 'person_outline'}
          titulo={titular.nombre}
          datos={[tipoDe(titular), titular.telefono || 'Sin teléfono']}
          cifra={formatearDinero(Math.abs(titular.deuda))}
          estado={titular.deuda < -0.009 ? 'Te debe' : 'Saldo'}
          tono={titular.deuda < -0.009 ? 'exito' : 'normal'}
          botones={
            titular.deuda > 0.009
              ? [{ icono: 'payments_outlined', etiqueta: 'Abonar', alPresionar: () => abonar(titular) }]
              : []
          }
        />
      )}
      alAbrir={titular => void abrirRegistro('/deudas/cinta', titular)}
      pie={titulares =>
        `Total a pagar ${formatearDinero(titulares.reduce((suma, { deuda }) => suma + Math.max(0, deuda), 0))}`
      }
      vacio={{
        titulo: 'No debes nada',
        mensaje: 'Cuando registres una deuda con un proveedor u otra persona, aparecerá aquí con su saldo.',
      }}
    />
  )
})
