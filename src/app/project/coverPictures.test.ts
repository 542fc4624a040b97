/*
 * Tests that the project store holds a cover back until its picture loads, with a fake Image in
 * place of the browser's. Each test sets loadsAt, stores a project and moves the fake clock on.
 * The record returned by upsert is the live one, so the same object shows the later changes.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { replaceService } from '@/app/registry'
import { ProjectStore } from './projectStore'

/** Pictures that load at the given try, counted from 1. */
let loadsAt: number
const tries: string[] = []
class Picture {
  onload?: () => void
  onerror?: () => void
  set src(address: string) {
    tries.push(address)
    // This try is already counted in tries, so with loadsAt at 3 the first two fail and the third
    // loads.
    setTimeout(() => (tries.length === loadsAt ? this.onload?.() : this.onerror?.()))
  }
}

let projects: ProjectStore
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('Image', Picture)
  replaceService('baseUrl', { absolute: (path: string) => `https://server.test${path}` })
  tries.length = 0
  projects = new ProjectStore()
  projects.enableLocalStorage = false
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const store = (image_cover_url: string | null) => projects.upsert({ id: 1, image_cover_url })

it('shows a cover once its picture has loaded, and keeps it when the workspace is loaded again', async () => {
  loadsAt = 3
  const project = store('/a.jpg')
  expect(project.image_cover_url).toBe(null)
  // Tries start at about 10, 1010 and 2010 ms: two have failed by 1500, and the third has loaded
  // by 2500.
  await vi.advanceTimersByTimeAsync(1500)
  expect(project.image_cover_url).toBe(null)
  await vi.advanceTimersByTimeAsync(1000)
  expect(project.image_cover_url).toBe('/a.jpg')
  // The held record shows this address already, so no fourth try follows.
  store('/a.jpg')
  expect(project.image_cover_url).toBe('/a.jpg')
  expect(tries).toEqual(Array(3).fill('https://server.test/a.jpg'))
  store(null)
  expect(project).toMatchObject({ image_cover_url: null, _image_cover_url: null })
})

it('gives up after eleven tries', async () => {
  loadsAt = 12
  const project = store('/a.jpg')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(tries.length).toBe(11)
  expect(project).toMatchObject({ image_cover_url: null, _image_cover_url: null, image_cover_loading: false })
})
