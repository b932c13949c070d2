import { expect, test } from 'vitest'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { obtenerListaHojas, obtenerMaterialesHoja } from '../ListaHojas'
import { generarHistorialHojas } from './pdfHistorialHojas'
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

test('the history of a customer begins with the oldest work', async () => {
  await abrirCaja()
  const hojas = obtenerListaHojas()
  const hoja = (titulo: string, dia: number) =>
    hojas.nuevo({
      titulo,
      tipo: 'COMPUTO',
      fechaProgramada: new Date(2026, 2, dia),
      computo_falla_reportada: 'Ruido',
    })
  const [pagina] = await leerPdf(await generarHistorialHojas('Ana', [hoja('Segunda', 9), hoja('Primera', 2)]))
  const { texto } = pagina!
  expect(texto.indexOf('Primera')).toBeGreaterThan(0)
  expect(texto.indexOf('Segunda')).toBeGreaterThan(texto.indexOf('Primera'))
  expect(texto).toContain('Falla reportada: Ruido')
})
