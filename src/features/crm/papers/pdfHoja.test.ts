import { expect, test } from 'vitest'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { obtenerListaHojas, obtenerMaterialesHoja } from '../ListaHojas'
import { generarPdfHoja } from './pdfHoja'

test('the customer reads what was done, with what, and what it comes to', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const hoja = await hojas.guardar(
    hojas.nuevo({
      ...{ titulo: 'Laptop lenta', tipo: 'COMPUTO', cliente: cliente('Ana').idUuid },
      ...{ informe: '<p>Se cambió el <b>disco</b></p>', firmaCliente: 'Ana Ruiz' },
      computo_enciende: 'S',
      computo_acceso_guardado: 'S',
    }),
  )
  const renglon = { hoja: hoja.idUuid, descripcion: 'Disco', cantidad: 2, precio: 1160 }
  await materiales.guardar(materiales.nuevo(renglon))
  const paginas = await leerPdf(await generarPdfHoja(hoja))
  const texto = paginas.map(pagina => pagina.texto).join(' ')
  for (const parte of ['Laptop lenta', 'Ana Ruiz', 'disco', 'Enciende: Sí', 'Total materiales: $2,320.00'])
    expect(texto).toContain(parte)
  // Nor that there is a password.
  expect(texto).not.toContain('Contraseña')
})
