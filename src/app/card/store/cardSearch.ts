export class CardSearch {}
