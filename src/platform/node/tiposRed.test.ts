/*
 * Checks which kinds of connection are told from adapter names and addresses, with made-up
 * interfaces in place of the machine's own.
 */
import type { NetworkInterfaceInfo } from 'node:os'
import { expect, test } from 'vitest'
import { tiposRed } from './tiposRed'

/**
 * Holds only the two fields that `tiposRed` looks at, hence the cast.
 */
const con = (address: string, internal = false) => [{ address, internal } as NetworkInterfaceInfo]

test.each([
  [{ lo: con('127.0.0.1', true) }, ['ninguna']],
  [
    { lo: con('127.0.0.1', true), enp3s0: con('192.168.1.5'), wlp2s0: con('192.168.1.6') },
    ['ethernet', 'wifi'],
  ],
  [{ 'Wi-Fi': con('192.168.1.5'), 'vEthernet (WSL)': con('172.20.0.1') }, ['wifi']],
  [{ wwan0: con('10.1.2.3'), docker0: con('172.17.0.1') }, ['movil']],
  [{ lo: con('127.0.0.1', true), 'vEthernet (Default Switch)': con('172.20.0.5') }, ['ethernet']],
  // Addresses that a machine gives itself: the cable leads nowhere.
  [{ eth0: [...con('169.254.7.7'), ...con('fe80::1')] }, ['ninguna']],
])('%j is %j', (interfaces, tipos) => {
  // Order counts here: kinds come sorted, so ethernet stands before wifi.
  expect(tiposRed(interfaces)).toEqual(tipos)
})
