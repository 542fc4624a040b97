import { viewSettings } from './projects'
import type { Resources } from './resource'

/** The signed-in user, the server itself, its catalogues, searches and saved views. */
export const userResources = {
  user: {
    get_user: { path: '/users/:user_id', params: ['user_id'], sentAs: [] },
    get_info: { path: '/me', params: [], sentAs: ['GET'] },
    get_full_info: { path: '/me/full', params: [], sentAs: ['GET'] },
    update: {
      path: '/me',
      params: [
        'preferred_default_view',
        'preferred_template_library_tag',
        'email_newsletter',
        'email_notifications',
        'clear_avatar',
        'avatar',
        'locale',
        'display_name',
        'email',
        'username',
      ],
      sentAs: ['POST'],
    },
    update_user_password: { path: '/password', params: ['old_password', 'password'], sentAs: ['POST'] },
    enable_two_factor_auth: { path: '/2fa', params: ['code'], sentAs: ['POST'] },
    disable_two_factor_auth: { path: '/2fa', params: [], sentAs: ['DELETE'] },
    accept_terms: { path: '/accept-terms', params: [], sentAs: ['POST'] },
    delete: { path: '/me', params: ['password'], sentAs: ['DELETE'] },
    logout_all_devices: { path: '/logout-all-devices', params: [], sentAs: ['POST'] },
    mark_as_onboarded: { path: '/mark-as-onboarded', params: ['step'], sentAs: ['POST'] },
    mark_release_version_as_read: {
      path: '/mark-release-version-as-read',
      params: ['version'],
      sentAs: ['POST'],
    },
    dismiss_system_message: { path: '/dismiss-system-message', params: [], sentAs: ['POST'] },
    list_projects: { path: '/projects', params: [], sentAs: ['GET'] },
    list_shared_projects: { path: '/projects/shared', params: [], sentAs: ['GET'] },
    list_all_projects: { path: '/projects/all', params: [], sentAs: [] },
    list_projects_grouped: {
      path: '/projects/grouped',
      params: ['with_empty_orgs', 'org_id'],
      sentAs: ['GET'],
    },
    list_pins: { path: '/pins', params: [], sentAs: [] },
    create_project: {
      path: '/projects',
      params: [
        'title',
        'is_public',
        'public_role_id',
        'template_id',
        'default_view_mode',
        'color',
        'include_cards',
        'ignore_base_template',
      ],
      sentAs: ['POST'],
    },
    get_unread_notifications: { path: '/unread-notifications', params: [], sentAs: [] },
    list_notifications: { path: '/notifications', params: ['org_id', 'ids_only'], sentAs: ['GET'] },
    clear_notifications: {
      path: '/notifications',
      params: ['org_id', 'project_id', 'activity_id'],
      byName: ['activity_ids'],
      sentAs: ['DELETE'],
    },
    get_inbox_feed: { path: '/inbox', params: ['org_id', 'page'], sentAs: ['GET'] },
    list_requests: { path: '/requests', params: [], sentAs: [] },
    list_templates: { path: '/templates', params: [], sentAs: [] },
    list_models: { path: '/models', params: [], sentAs: ['GET'] },
    list_group_types: { path: '/group-types', params: [], sentAs: ['GET'] },
    list_request_forms: { path: '/request-forms', params: [], sentAs: [] },
    list_roles: { path: '/roles', params: [], sentAs: ['GET'] },
    list_reminders: { path: '/reminders', params: [], sentAs: [] },
    ping: { path: '/ping', params: [], sentAs: [] },
    update_dashboard: { path: '/dashboard', params: ['sections'], sentAs: [] },
    update_app_params: { path: '/app-params', params: ['params', 'merge'], sentAs: ['PUT'] },
    list_api_keys: { path: '/api-keys', params: [], sentAs: ['GET'] },
    create_api_key: { path: '/api-keys', params: [], sentAs: ['POST'] },
    get_calendar_url: { path: '/calendar-url', params: ['attr_id', 'refresh_token'], sentAs: ['GET'] },
    list_third_party_accounts: { path: '/third-party-accounts', params: [], sentAs: ['GET'] },
    remove_third_party_account: {
      path: '/third-party-accounts/:provider',
      params: ['provider'],
      sentAs: ['DELETE'],
    },
    autocomplete_invites: { path: '/autocomplete-invites', params: ['q'], sentAs: ['GET'] },
    contact_support: { path: '/support', params: ['message'], sentAs: ['POST'] },
    send_email_validation: { path: '/send-email-validation', params: [], sentAs: ['POST'] },
  },
  config: {
    get_config: { path: '/config', params: [], sentAs: ['GET'] },
    get_terms: { path: '/terms', params: [], sentAs: ['GET'] },
  },
  async_job: {
    get: { path: '/async/:id', params: ['id'], sentAs: ['GET'] },
  },
  attr_types: {
    list_attr_types: { path: '/attribute-types', params: [], sentAs: ['GET'] },
    get_attr_type: { path: '/attribute-types/:name', params: ['name'], sentAs: ['GET'] },
  },
  card_action_types: {
    list_card_action_types: { path: '/card-action-types', params: [], sentAs: ['GET'] },
    get_card_action_type: { path: '/card-action-types/:name', params: ['name'], sentAs: [] },
  },
  chart_types: {
    list_charts: { path: '/charts', params: [], sentAs: ['GET'] },
    get_chart_info: { path: '/charts/:name', params: ['name'], sentAs: [] },
  },
  integrations: {
    list_integrations: { path: '/integrations', params: [], sentAs: ['GET'] },
    get_integration: { path: '/integrations/:name', params: ['name'], sentAs: ['GET'] },
  },
  third_party_account_providers: {
    list_third_party_account_providers: {
      path: '/third-party-account-providers',
      params: [],
      sentAs: ['GET'],
    },
  },
  google_integration: {
    get_tokens: { path: '/google-integration/tokens', params: [], sentAs: ['GET'] },
  },
  vql_autocomplete: {
    list_vql_special_card_attrs: {
      path: '/vql-autocomplete/special-card-attrs',
      params: [],
      sentAs: ['GET'],
    },
    list_vql_functions: { path: '/vql-autocomplete/functions', params: [], sentAs: ['GET'] },
    list_vql_cond_functions: { path: '/vql-autocomplete/cond-functions', params: [], sentAs: [] },
  },
  reporting: {
    get_project_chart_data: {
      path: '/projects/:project_id/charts/:name',
      params: ['project_id', 'refresh', 'options', 'name'],
      sentAs: ['POST'],
    },
    get_chart_data: {
      path: '/charts/:name',
      params: ['filter', 'filter_scopes', 'refresh', 'options', 'name'],
      sentAs: ['POST'],
    },
  },
  template_library: {
    list_templates: {
      path: '/template-library',
      params: ['locale', 'tags', 'sort', 'per_page', 'page'],
      sentAs: ['GET'],
    },
    list_used: { path: '/template-library/used', params: ['org_id', 'limit'], sentAs: ['GET'] },
    list_from_user: { path: '/template-library/user', params: [], sentAs: ['GET'] },
    list_from_org: { path: '/template-library/organizations/:org_id', params: ['org_id'], sentAs: ['GET'] },
    list_featured: { path: '/template-library/featured', params: ['locale', 'limit'], sentAs: ['GET'] },
    list_tags: { path: '/template-library/tags', params: ['locale'], sentAs: ['GET'] },
  },
  search: {
    search: {
      path: '/search',
      params: ['filters', 'filter_scopes', 'only_ids', 'limit', 'sort', 'per_page', 'page'],
      sentAs: ['GET'],
    },
    get_calendar_url: {
      path: '/search/ical-url',
      params: ['q', 'refresh_token', 'attr_id'],
      sentAs: ['GET'],
    },
    list_group_by_possibilities: {
      path: '/search/group-by-list',
      params: ['filter', 'filter_scopes'],
      sentAs: ['GET'],
    },
    list_group_by_groups: {
      path: '/search/group-by-groups',
      params: ['group_by', 'filter', 'filter_scopes'],
      sentAs: ['GET'],
    },
    list_filterable_fields: { path: '/search/filterable-fields', params: ['filter_scopes'], sentAs: ['GET'] },
    list_groups: { path: '/search/groups', params: ['filter_scopes'], sentAs: ['GET'] },
  },
  views: {
    list_global_views: { path: '/views', params: [], sentAs: ['GET'] },
    get_view: { path: '/views/:view_id', params: ['view_id'], sentAs: ['GET'] },
    create_view: {
      path: '/views',
      params: ['name', 'project_id', 'org_id', ...viewSettings, 'filter_scopes'],
      sentAs: ['POST'],
    },
    update_view: {
      path: '/views/:view_id',
      params: ['view_id', 'name', ...viewSettings, 'filter_scopes', 'reset_position'],
      sentAs: ['PUT'],
    },
    reorder_view: {
      path: '/views/:view_id/reorder',
      params: ['view_id', 'before_view_id'],
      sentAs: ['POST'],
    },
    delete_view: { path: '/views/:view_id', params: ['view_id'], sentAs: ['DELETE'] },
  },
  user_calendar: {
    get: { path: '/ical/users/:token/events.ics', params: ['attr_id'], sentAs: [] },
    get_query: { path: '/ical/users/:token/query.ics', params: ['token', 'q', 'attr_id'], sentAs: [] },
    get_org: { path: '/ical/users/:token/org.ics', params: ['token', 'org_id', 'attr_id'], sentAs: [] },
  },
} as const satisfies Resources
