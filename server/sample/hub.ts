/*
 * Draws a logo and a banner as SVG text, stores them as files and puts their addresses on the
 * organization, then features two workspaces and a data sheet there. The drawings are built once,
 * when the module loads; storing waits until addHub is called.
 */
import { readFileSync } from 'node:fs'
import { storeFile } from '../files/files.ts'
import { svg } from '../files/pictures.ts'
import { featureFile, featureProject } from '../organizations/featuredItems.ts'
import type { Sample } from './index.ts'

/** A pendant lamp whose rim hangs at this point. */
const lamp = (x: number, y: number, size: number, shade: string) =>
  `<g transform="translate(${x} ${y}) scale(${size})" fill="${shade}">
  <path d="M-21 0h42l45 130H-66Z" fill="url(#light)"/><path d="M-.75-200h1.5v180h-1.5Z"/>
  <circle r="8" fill="#ffd27a"/><path d="M-21 0a21 24 0 0 1 42 0Z"/></g>`

const light = `<linearGradient id="light" x2="0" y2="1">
  <stop stop-color="#ffe3a6" stop-opacity=".55"/><stop offset="1" stop-color="#ffe3a6" stop-opacity="0"/></linearGradient>`

const logo = svg(64, 64, lamp(32, 40, 1, '#1f6f8b'))
/**
 * Each cord begins 200 units above the rim, before scaling. The first lamp, at height 44 and scale
 * 0.8, starts at 44 - 160 = -116, so its cord runs off the top edge.
 */
const banner = svg(
  1280,
  240,
  `${light}<rect width="1280" height="240" fill="#1f6f8b"/>
  ${lamp(340, 44, 0.8, '#bfe0ea')}${lamp(480, 74, 1.3, '#fff')}${lamp(620, 40, 0.9, '#f2b544')}
  ${lamp(760, 66, 1.5, '#f4a58c')}${lamp(900, 38, 0.8, '#fff')}${lamp(1080, 52, 1.1, '#bfe0ea')}`,
)

const picture = (name: string, drawing: string) =>
  storeFile({ name, mimetype: 'image/svg+xml', data: Buffer.from(drawing) }, null).url

/** What Acme shows on its front page. */
export function addHub({ orgs: { acme }, projects }: Sample): void {
  acme.logo_url = picture('logo.svg', logo)
  acme.image_cover_url = picture('banner.svg', banner)
  featureProject(acme, projects.launch)
  featureProject(acme, projects.support)
  const name = 'Data sheet.pdf'
  // Found relative to this module and not to the working directory; a missing file throws.
  const data = readFileSync(new URL(`files/${name}`, import.meta.url))
  featureFile(acme, storeFile({ name, mimetype: 'application/pdf', data }, null))
}
