// Safari has it from 17.4 on.
if (!Reflect.has(Element.prototype, 'checkVisibility')) {
  Element.prototype.checkVisibility = function () {
    return this.getClientRects().length > 0
  }
}
