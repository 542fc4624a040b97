import type { Card, CardGroup } from './records'

/** What a new card holds, beside its place and its title. */
export const blankCard = () =>
  ({
    groups: [],
    attributes: [],
    model_id: null,
    state: 'undecided',
    state_alias_id: null,
    finished: false,
    is_link: false,
    board_created: false,
    nb_children: 0,
    nb_finished_children: 0,
    nb_completed_pct: 0,
    nb_comments: 0,
    image_cover_url: null,
    is_archived: false,
    is_template: false,
  }) satisfies Partial<Card>

/** What a new group holds, beside its context, its place and its title. */
export const blankGroup = () =>
  ({
    description: null,
    color: null,
    icon: null,
    is_archived: false,
    is_active: false,
    start_date: null,
    end_date: null,
    show_flow_indicator: false,
    always_show_description: false,
    is_creation_hidden: false,
    card_state: null,
    default_card_model_id: null,
    auto_assign_user: null,
    max_cards_limit: null,
    validation_rule: null,
    nb_cards: 0,
    nb_finished_cards: 0,
    progress: 0,
    has_actions: false,
  }) satisfies Partial<CardGroup>
