/** The start of the builder's preview build: the player, whose lists also follow the mouse wheel. */
import './main.ts'
import { mouseWheelScroll } from './core/mouseWheel.ts'
import { publishModule } from './core/publish.ts'

publishModule('simulator', { mouseWheelScroll })
mouseWheelScroll.init()
