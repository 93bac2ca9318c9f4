// Dormant: the permissions that custom roles are made of. No screen offers such roles yet.

export type NativeIndicator = '~' | '&' | '@' | '%' | '+' | '•';

/**
 * A heading under which permissions are gathered. Entries hold no reference to this object, they
 * repeat its id as a string, so a reader joins the two lists by filtering the permissions whose
 * `category` equals this `id`. For `geral` that filter finds 15 entries in two separate places, 13
 * at the start of the list and 2 near its end, so code must not assume that the entries of one
 * category are adjacent. The category itself carries no default and no rank.
 */
export interface PermissionCategory {
  /**
   * Unaccented lower-case words joined by underscores, without a dot, because this text becomes
   * the part before the dot in a permission's id: `voz_video` and `falar` give `voz_video.falar`.
   * Renaming a category therefore renames each permission under it. The matching `inCategory` call
   * has to change at the same time, since its argument is a plain string that the compiler does
   * not compare with the list of categories.
   */
  id: string;
  /**
   * Portuguese text for display, which can change without touching an id. It cannot be derived
   * from the id: `seguranca` is shown as 'Controle e segurança' and `tv_sessoes` as 'TV, fórum e
   * sessões de voz'.
   */
  label: string;
}

/**
 * One permission in the flat form that the catalogue hands out. `inCategory` builds these from
 * short rows, so a new permission is added as a row and not as a literal of this type. `default`
 * is a starting point that a channel may override, while `ownerOnly` rules out handing the
 * permission on at all. The mark is either true or absent, never false: a check should test
 * whether it is truthy, because a comparison with false matches no entry.
 */
export interface PermissionEntry {
  /** The category and the permission's own words: "geral.alterar_topico". */
  id: string;
  /**
   * Equal to the part of `id` before the dot, and kept separately so that grouping needs no string
   * parsing. Both come from the same argument of `inCategory`, so they agree as long as entries
   * are built there. The value must also be the id of a `PermissionCategory`, which the type
   * `string` does not enforce: an entry with an unlisted category would stay in the catalogue, but
   * a view that walks the categories would not show it.
   */
  category: string;
  /**
   * Short Portuguese name for display. It has the accents and capitals that the id leaves out, and
   * sometimes an English term in parentheses, as in 'Expulsar membros (Kick)'. Anything compared
   * or stored should use `id`, so that this wording stays free to change.
   */
  label: string;
  /**
   * One sentence that explains the permission to the person granting it. Conditions mentioned in
   * it are prose and not data: the 72 h and the 2FA named in `geral.excluir_canal` have no field
   * of their own, and nothing in the catalogue is computed from them. When such a rule changes,
   * the sentence must be edited by hand.
   */
  description: string;
  /** The lowest native role that holds it, unless the channel says otherwise. */
  default: NativeIndicator;
  /** Held by the founder alone: no role can be given it. */
  ownerOnly?: true;
}

/**
 * The short form in which permissions are written down; the key of the row supplies the words of
 * the id. Position decides the meaning. The first slot accepts only one of the six role symbols,
 * so a wrong symbol does not compile, but the label and the description are both strings, and
 * swapping them would go unnoticed by the compiler. The tuple type also gives the literals their
 * context: rows moved out into an untyped constant would widen to arrays of strings and no longer
 * fit `inCategory`.
 */
type Row = [lowest: NativeIndicator, label: string, description: string];

/**
 * Expands the rows of one category into full entries. The row `alterar_topico: ['@', ...]` under
 * `geral` becomes id `geral.alterar_topico`, category `geral` and default '@'. `Object.entries`
 * keeps the written order for keys like these, so the order of the rows is the order of the
 * result; a key that looks like an integer would jump to the front. The founder's symbol alone
 * sets `ownerOnly`: for another symbol the condition is false, and spreading false adds no
 * property. Being a constant, the function must be defined above `permissions`, which calls it
 * while the module loads.
 */
const inCategory = (category: string, rows: Record<string, Row>): PermissionEntry[] =>
  Object.entries(rows).map(([words, [lowest, label, description]]) => ({
    id: `${category}.${words}`,
    category,
    label,
    description,
    default: lowest,
    ...(lowest === '~' && { ownerOnly: true }),
  }));

/**
 * The headings, in the order in which their entries first appear in `permissions`. That order is
 * kept by hand, as is the match between these ids and the arguments of the `inCategory` calls. A
 * new category therefore needs two edits, an item here and a call below: an item alone gives a
 * heading with no permissions, and a call alone gives permissions with no heading. Ids must stay
 * unique here, because a lookup by id could otherwise return either of two labels. The type is
 * `readonly`, which stops changes through this name at compile time but does not freeze the array
 * at run time.
 */
const categories: readonly PermissionCategory[] = [
  { id: 'geral', label: 'Geral' },
  { id: 'cargos', label: 'Cargos' },
  { id: 'acesso', label: 'Acesso' },
  { id: 'participacao', label: 'Participação' },
  { id: 'moderacao', label: 'Moderação' },
  { id: 'seguranca', label: 'Controle e segurança' },
  { id: 'voz_video', label: 'Áudio, vídeo e chamadas' },
  { id: 'topicos', label: 'Tópicos e discussões' },
  { id: 'bots_apps', label: 'Bots e aplicativos' },
  { id: 'expressoes', label: 'Expressões' },
  { id: 'eventos', label: 'Eventos' },
  { id: 'ia', label: 'Inteligência artificial' },
  { id: 'federacao', label: 'Federação' },
  { id: 'avancado', label: 'Avançado' },
  { id: 'tv_sessoes', label: 'TV, fórum e sessões de voz' },
  { id: 'publicacoes', label: 'Seguidores e publicações' },
];

/**
 * One flat list, built once when the module loads by spreading the result of each `inCategory`
 * call. `geral` is passed twice, and its second call holds the only two rows marked '~', so these
 * are the only entries with `ownerOnly`. Within one call the compiler rejects a repeated key, but
 * a key repeated across the two `geral` calls would yield two entries with the same id. Defaults
 * are set row by row and do not follow from the category: in `bots_apps`, adding a bot starts at
 * '&' and removing one at '@'. `avancado.administrador` is an ordinary row too, with no field that
 * marks its wider reach.
 */
const permissions: readonly PermissionEntry[] = [
  ...inCategory('geral', {
    alterar_topico: ['@', 'Alterar tópico', 'Trocar o assunto que aparece no topo do canal.'],
    alterar_descricao: ['&', 'Alterar descrição', 'Reescrever o texto que apresenta o canal.'],
    gerenciar_aparencia: ['&', 'Gerenciar aparência', 'Escolher a foto, a capa e as cores do canal.'],
    gerenciar_regras: ['&', 'Gerenciar regras', 'Escrever, alterar e retirar as regras do canal.'],
    gerenciar_boas_vindas: ['@', 'Gerenciar boas-vindas', 'Definir como o canal recebe quem acaba de entrar.'],
    gerenciar_privacidade: ['&', 'Gerenciar privacidade', 'Definir o canal como público, privado ou secreto.'],
    gerenciar_descoberta: ['&', 'Gerenciar descoberta', 'Decidir como o canal aparece na busca e em Descobrir.'],
    gerenciar_limite_de_membros: ['&', 'Gerenciar limite de membros', 'Definir quantas pessoas cabem no canal.'],
    gerenciar_senha: ['&', 'Gerenciar senha', 'Criar, trocar ou retirar a senha de entrada.'],
    gerenciar_classificacao_etaria: [
      '&',
      'Gerenciar classificação etária',
      'Definir a idade mínima para entrar no canal.',
    ],
    gerenciar_configuracoes: [
      '&',
      'Gerenciar configurações',
      'Alterar os ajustes gerais do canal, como idioma e fuso horário.',
    ],
    ver_registro_de_auditoria: ['&', 'Ver registro de auditoria', 'Consultar quem mudou o quê no canal, e quando.'],
    ver_estatisticas: ['@', 'Ver estatísticas', 'Acompanhar os números de membros e de atividade do canal.'],
  }),
  ...inCategory('cargos', {
    criar_cargos: ['&', 'Criar cargos', 'Criar cargos personalizados de nível inferior ao próprio.'],
    editar_cargos: ['&', 'Editar cargos', 'Alterar cargos inferiores ao próprio.'],
    excluir_cargos: ['&', 'Excluir cargos', 'Remover cargos inferiores ao próprio.'],
    atribuir_cargos: ['&', 'Atribuir cargos', 'Dar a um membro um cargo inferior ao próprio.'],
    remover_cargos: ['&', 'Remover cargos', 'Tirar de um membro um cargo inferior ao próprio.'],
    gerenciar_hierarquia: ['&', 'Gerenciar hierarquia', 'Reorganizar a hierarquia de cargos inferiores.'],
    gerenciar_permissoes: ['&', 'Gerenciar permissões', 'Configurar permissões de cargos inferiores.'],
    gerenciar_cargos_automaticos: [
      '&',
      'Gerenciar cargos automáticos',
      'Escolher os cargos que os membros recebem automaticamente.',
    ],
    gerenciar_cargos_temporarios: [
      '&',
      'Gerenciar cargos temporários',
      'Dar cargos com prazo e alterar quando eles terminam.',
    ],
    gerenciar_cargos_selecionaveis: [
      '&',
      'Gerenciar cargos selecionáveis',
      'Definir os cargos que cada membro pode escolher para si.',
    ],
    gerenciar_cargos_por_reacao: [
      '&',
      'Gerenciar cargos por reação',
      'Definir os cargos que se ganham ao reagir a uma mensagem.',
    ],
  }),
  ...inCategory('acesso', {
    criar_convites: ['%', 'Criar convites', 'Gerar convites com prazo de validade.'],
    gerenciar_convites: ['@', 'Gerenciar convites', 'Consultar e revogar os convites criados por qualquer pessoa.'],
    criar_convites_permanentes: ['&', 'Criar convites permanentes', 'Gerar convites que não expiram.'],
    aprovar_solicitacoes_de_entrada: [
      '@',
      'Aprovar solicitações de entrada',
      'Aceitar quem pediu para entrar no canal.',
    ],
    rejeitar_solicitacoes_de_entrada: [
      '@',
      'Rejeitar solicitações de entrada',
      'Recusar quem pediu para entrar no canal.',
    ],
    ignorar_limite_de_membros: ['@', 'Ignorar limite de membros', 'Entrar mesmo quando o canal está lotado.'],
    ignorar_senha_do_canal: ['@', 'Ignorar senha do canal', 'Entrar sem digitar a senha do canal.'],
    ignorar_modo_somente_convidados: [
      '@',
      'Ignorar modo somente convidados',
      'Entrar sem convite quando o canal exige um.',
    ],
    ignorar_restricao_de_conta_nao_verificada: [
      '@',
      'Ignorar restrição de conta não verificada',
      'Entrar sem cumprir a verificação adicional exigida pelo canal, respeitando as regras do Vorla.',
    ],
    convidar_usuarios_federados: [
      '&',
      'Convidar usuários federados',
      'Convidar pessoas que têm conta em outros servidores.',
    ],
  }),
  ...inCategory('participacao', {
    enviar_mensagens: ['•', 'Enviar mensagens', 'Escrever na conversa do canal.'],
    responder_mensagens: ['•', 'Responder mensagens', 'Responder a uma mensagem, citando a original.'],
    editar_proprias_mensagens: ['•', 'Editar próprias mensagens', 'Corrigir as próprias mensagens depois de enviadas.'],
    excluir_proprias_mensagens: ['•', 'Excluir próprias mensagens', 'Apagar as próprias mensagens para todos.'],
    enviar_links: ['•', 'Enviar links', 'Incluir endereços de sites nas mensagens.'],
    incorporar_links: ['•', 'Incorporar links', 'Mostrar a prévia dos links que enviar.'],
    anexar_arquivos: ['•', 'Anexar arquivos', 'Enviar documentos e outros arquivos na conversa.'],
    enviar_imagens: ['•', 'Enviar imagens', 'Compartilhar fotos e outras imagens na conversa.'],
    enviar_videos: ['•', 'Enviar vídeos', 'Compartilhar vídeos na conversa.'],
    enviar_mensagens_de_voz: ['•', 'Enviar mensagens de voz', 'Gravar áudios e enviá-los na conversa.'],
    enviar_gifs: ['•', 'Enviar GIFs', 'Buscar GIFs e enviá-los na conversa.'],
    enviar_figurinhas: ['•', 'Enviar figurinhas', 'Usar as figurinhas do canal na conversa.'],
    adicionar_reacoes: ['•', 'Adicionar reações', 'Reagir às mensagens com emojis.'],
    usar_emojis_personalizados: ['•', 'Usar emojis personalizados', 'Usar os emojis criados para este canal.'],
    usar_emojis_externos: ['+', 'Usar emojis externos', 'Usar aqui os emojis de outros canais.'],
    usar_figurinhas_externas: ['+', 'Usar figurinhas externas', 'Usar aqui as figurinhas de outros canais.'],
    criar_enquetes: ['+', 'Criar enquetes', 'Abrir enquetes para os membros votarem.'],
    participar_de_enquetes: ['•', 'Participar de enquetes', 'Votar nas enquetes do canal.'],
    encaminhar_mensagens: ['•', 'Encaminhar mensagens', 'Repassar mensagens do canal a outras conversas.'],
    usar_texto_para_voz: ['+', 'Usar texto-para-voz', 'Enviar mensagens que são lidas em voz alta.'],
    mencionar_membros: ['•', 'Mencionar membros', 'Notificar um membro ao citar o apelido dele.'],
    mencionar_cargos: ['%', 'Mencionar cargos', 'Notificar de uma vez todos os que têm um cargo.'],
    mencionar_everyone: ['@', 'Mencionar @everyone', 'Notificar todos os membros elegíveis do canal.'],
    mencionar_here: ['@', 'Mencionar @here', 'Notificar membros presentes no canal.'],
    ignorar_modo_lento: ['%', 'Ignorar modo lento', 'Escrever sem esperar o intervalo do modo lento.'],
    ignorar_modo_moderado: ['+', 'Ignorar modo moderado', 'Escrever mesmo com o canal moderado.'],
    ver_historico: ['•', 'Ver histórico', 'Consultar mensagens anteriores à sua entrada.'],
    pesquisar_mensagens: ['•', 'Pesquisar mensagens', 'Procurar palavras nas mensagens do canal.'],
    criar_mensagens_programadas: [
      '%',
      'Criar mensagens programadas',
      'Agendar mensagens para serem enviadas mais tarde.',
    ],
    criar_anuncios: ['@', 'Criar anúncios', 'Publicar avisos em destaque para todo o canal.'],
  }),
  ...inCategory('moderacao', {
    expulsar_membros: ['%', 'Expulsar membros (Kick)', 'Tirar alguém do canal, sem impedir que volte.'],
    banir_membros: ['@', 'Banir membros (Ban)', 'Proibir alguém de entrar no canal.'],
    expulsar_e_banir: ['@', 'Expulsar e banir (KickBan)', 'Tirar alguém do canal e proibir sua volta, de uma só vez.'],
    desbanir_membros: ['@', 'Desbanir membros', 'Permitir que uma pessoa banida volte a entrar.'],
    aplicar_banimentos_temporarios: [
      '@',
      'Aplicar banimentos temporários',
      'Banir alguém por um prazo que termina sozinho.',
    ],
    silenciar_membros: ['%', 'Silenciar membros (Mute)', 'Impedir alguém de escrever, sem tirá-lo do canal.'],
    remover_silenciamento: ['%', 'Remover silenciamento', 'Devolver a palavra a quem foi silenciado.'],
    aplicar_castigo: ['%', 'Aplicar castigo (Timeout)', 'Suspender por algum tempo toda a participação de um membro.'],
    advertir_membros: ['%', 'Advertir membros', 'Dar a um membro um aviso formal, que fica registrado.'],
    remover_advertencias: ['@', 'Remover advertências', 'Retirar advertências do histórico de um membro.'],
    excluir_mensagens: ['%', 'Excluir mensagens', 'Apagar mensagens de outras pessoas.'],
    limpar_mensagens_em_massa: ['@', 'Limpar mensagens em massa', 'Apagar muitas mensagens de uma só vez.'],
    gerenciar_reacoes: ['%', 'Gerenciar reações', 'Retirar reações deixadas por outras pessoas.'],
    fixar_mensagens: ['%', 'Fixar mensagens', 'Fixar e desafixar mensagens no topo do canal.'],
    bloquear_mensagens: ['%', 'Bloquear mensagens', 'Impedir novas respostas e reações a uma mensagem.'],
    gerenciar_anuncios: ['@', 'Gerenciar anúncios', 'Editar e retirar os anúncios de qualquer autor.'],
    ver_lista_de_banimentos: ['@', 'Ver lista de banimentos', 'Consultar quem está banido do canal.'],
    ver_lista_de_silenciamentos: ['@', 'Ver lista de silenciamentos', 'Consultar quem está silenciado, e até quando.'],
    ver_historico_disciplinar: [
      '@',
      'Ver histórico disciplinar',
      'Consultar as advertências e punições que um membro já recebeu.',
    ],
    ver_denuncias: ['%', 'Ver denúncias', 'Ler as denúncias feitas no canal.'],
    resolver_denuncias: ['@', 'Resolver denúncias', 'Decidir sobre as denúncias e encerrá-las.'],
    adicionar_notas_administrativas: [
      '%',
      'Adicionar notas administrativas',
      'Fazer anotações sobre membros, visíveis só para a equipe.',
    ],
    gerenciar_excecoes_de_banimento: [
      '&',
      'Gerenciar exceções de banimento',
      'Configurar exceções às regras locais de banimento.',
    ],
  }),
  ...inCategory('seguranca', {
    ativar_modo_moderado: ['@', 'Ativar modo moderado', 'Deixar escrever apenas quem tem voz ou cargo mais alto.'],
    ativar_modo_somente_leitura: [
      '@',
      'Ativar modo somente leitura',
      'Impedir temporariamente novas mensagens, exceto de usuários autorizados.',
    ],
    ativar_modo_somente_convidados: ['@', 'Ativar modo somente convidados', 'Deixar entrar apenas quem foi convidado.'],
    ativar_modo_somente_registrados: [
      '@',
      'Ativar modo somente registrados',
      'Restringir o canal a quem tem conta registrada.',
    ],
    ativar_modo_somente_verificados: [
      '@',
      'Ativar modo somente verificados',
      'Restringir o canal a quem tem conta verificada.',
    ],
    ativar_modo_lento: ['@', 'Ativar modo lento', 'Impor um intervalo entre as mensagens de cada pessoa.'],
    ativar_protecao_antiraid: ['@', 'Ativar proteção antiraid', 'Conter a entrada coordenada de muitas contas.'],
    bloquear_entrada_de_membros: [
      '@',
      'Bloquear entrada de membros',
      'Fechar o canal temporariamente a novas entradas.',
    ],
    gerenciar_automod: ['&', 'Gerenciar AutoMod', 'Configurar as regras e as ações da moderação automática.'],
    gerenciar_palavras_bloqueadas: [
      '&',
      'Gerenciar palavras bloqueadas',
      'Manter a lista de palavras que o canal não aceita.',
    ],
    gerenciar_links_bloqueados: [
      '&',
      'Gerenciar links bloqueados',
      'Manter a lista de sites cujos links o canal não aceita.',
    ],
    gerenciar_arquivos_bloqueados: [
      '&',
      'Gerenciar arquivos bloqueados',
      'Escolher os tipos de arquivo que o canal não aceita.',
    ],
    gerenciar_protecao_antispam: [
      '&',
      'Gerenciar proteção antispam',
      'Ajustar o filtro de mensagens repetidas ou indesejadas.',
    ],
    gerenciar_protecao_antiflood: [
      '&',
      'Gerenciar proteção antiflood',
      'Limitar quantas mensagens alguém pode enviar em sequência.',
    ],
    gerenciar_protecao_contra_publicidade: [
      '&',
      'Gerenciar proteção contra publicidade',
      'Ajustar o filtro de propaganda e de divulgação não autorizada.',
    ],
    gerenciar_protecao_contra_mencoes: [
      '&',
      'Gerenciar proteção contra menções',
      'Limitar quantas pessoas uma mensagem pode mencionar.',
    ],
    gerenciar_quarentena: [
      '&',
      'Gerenciar quarentena',
      'Restringir contas suspeitas até a revisão da equipe, e liberá-las.',
    ],
    ignorar_automod_local: ['&', 'Ignorar AutoMod local', 'Escrever sem passar pelos filtros automáticos deste canal.'],
    ver_alertas_de_seguranca: ['&', 'Ver alertas de segurança', 'Consultar os avisos de atividade suspeita no canal.'],
  }),
  ...inCategory('voz_video', {
    iniciar_conversa_de_voz: ['•', 'Iniciar conversa de voz', 'Começar uma chamada no canal.'],
    participar_de_conversa_de_voz: ['•', 'Participar de conversa de voz', 'Entrar em uma chamada em andamento.'],
    falar: ['•', 'Falar', 'Abrir o microfone nas chamadas.'],
    usar_deteccao_de_voz: ['•', 'Usar detecção de voz', 'Falar sem apertar nada, com o microfone ativado pela voz.'],
    usar_push_to_talk: ['•', 'Usar Push-to-Talk', 'Abrir o microfone só enquanto segura um botão.'],
    usar_voz_prioritaria: ['+', 'Usar voz prioritária', 'Falar com o volume dos demais reduzido.'],
    usar_efeitos_sonoros: ['•', 'Usar efeitos sonoros', 'Tocar os efeitos sonoros do canal nas chamadas.'],
    usar_sons_externos: ['+', 'Usar sons externos', 'Tocar nas chamadas os efeitos sonoros de outros canais.'],
    ativar_webcam: ['•', 'Ativar webcam', 'Ligar a própria câmera nas chamadas.'],
    compartilhar_tela: ['•', 'Compartilhar tela', 'Mostrar a própria tela a quem está na chamada.'],
    transmitir_jogos: ['+', 'Transmitir jogos', 'Mostrar uma partida ao vivo a quem está na chamada.'],
    assistir_transmissoes: ['•', 'Assistir transmissões', 'Ver as telas e os jogos que outras pessoas transmitem.'],
    silenciar_microfone_de_membros: [
      '%',
      'Silenciar microfone de membros',
      'Fechar o microfone de outra pessoa para toda a chamada.',
    ],
    ensurdecer_membros: ['%', 'Ensurdecer membros', 'Impedir que um participante ouça a chamada.'],
    desconectar_membros_da_chamada: [
      '%',
      'Desconectar membros da chamada',
      'Tirar alguém da chamada, sem tirá-lo do canal.',
    ],
    desativar_video_de_membros: ['%', 'Desativar vídeo de membros', 'Desligar a câmera de outro participante.'],
    interromper_compartilhamento_de_tela: [
      '%',
      'Interromper compartilhamento de tela',
      'Parar a transmissão de tela de outro participante.',
    ],
    encerrar_chamada: ['@', 'Encerrar chamada', 'Terminar a chamada para todos.'],
    gerenciar_qualidade_de_audio: ['@', 'Gerenciar qualidade de áudio', 'Escolher a qualidade do som das chamadas.'],
    gerenciar_qualidade_de_video: [
      '@',
      'Gerenciar qualidade de vídeo',
      'Escolher a resolução e a fluidez do vídeo das chamadas.',
    ],
    iniciar_gravacao: ['@', 'Iniciar gravação', 'Gravar chamadas mediante aviso e consentimento aplicável.'],
    iniciar_transcricao: ['@', 'Iniciar transcrição', 'Transcrever conversas mediante aviso aos participantes.'],
    acessar_gravacoes: ['@', 'Acessar gravações', 'Ouvir e ver as chamadas que foram gravadas.'],
  }),
  ...inCategory('topicos', {
    criar_topicos_publicos: ['•', 'Criar tópicos públicos', 'Abrir discussões que todo o canal pode ler.'],
    criar_topicos_privados: ['+', 'Criar tópicos privados', 'Abrir discussões visíveis só para os convidados.'],
    responder_topicos: ['•', 'Responder tópicos', 'Escrever nas discussões abertas.'],
    gerenciar_topicos: ['%', 'Gerenciar tópicos', 'Renomear e organizar as discussões de qualquer autor.'],
    fechar_topicos: ['%', 'Fechar tópicos', 'Impedir novas respostas em uma discussão.'],
    arquivar_topicos: ['%', 'Arquivar tópicos', 'Tirar uma discussão da lista, sem apagá-la.'],
    reabrir_topicos: ['%', 'Reabrir tópicos', 'Reativar uma discussão fechada ou arquivada.'],
    excluir_topicos: ['@', 'Excluir tópicos', 'Apagar uma discussão com todas as suas respostas.'],
    fixar_topicos: ['%', 'Fixar tópicos', 'Manter uma discussão no começo da lista.'],
    gerenciar_participantes_de_topicos: [
      '%',
      'Gerenciar participantes de tópicos',
      'Incluir e retirar pessoas de uma discussão.',
    ],
  }),
  ...inCategory('bots_apps', {
    usar_comandos_de_bots: ['•', 'Usar comandos de bots', 'Dar comandos aos bots do canal.'],
    adicionar_bots: ['&', 'Adicionar bots', 'Trazer novos bots para o canal.'],
    remover_bots: ['@', 'Remover bots', 'Tirar bots do canal.'],
    gerenciar_bots: ['&', 'Gerenciar bots', 'Configurar, ligar e desligar os bots do canal.'],
    gerenciar_permissoes_de_bots: ['&', 'Gerenciar permissões de bots', 'Definir o que cada bot pode fazer no canal.'],
    gerenciar_comandos: ['&', 'Gerenciar comandos', 'Escolher quais comandos existem no canal e quem pode usá-los.'],
    usar_aplicativos: ['•', 'Usar aplicativos', 'Abrir e usar os aplicativos instalados no canal.'],
    adicionar_aplicativos: ['&', 'Adicionar aplicativos', 'Instalar aplicativos no canal.'],
    remover_aplicativos: ['&', 'Remover aplicativos', 'Desinstalar aplicativos do canal.'],
    gerenciar_aplicativos: ['&', 'Gerenciar aplicativos', 'Alterar os ajustes dos aplicativos instalados.'],
    usar_atividades: ['•', 'Usar atividades', 'Participar de jogos e de outras atividades em grupo.'],
    criar_webhooks: ['&', 'Criar webhooks', 'Gerar endereços pelos quais outros sistemas publicam no canal.'],
    gerenciar_webhooks: ['&', 'Gerenciar webhooks', 'Consultar, alterar e apagar os webhooks do canal.'],
    gerenciar_integracoes: [
      '&',
      'Gerenciar integrações',
      'Conectar o canal a serviços externos e desconectá-lo deles.',
    ],
    criar_automacoes: ['&', 'Criar automações', 'Montar rotinas que reagem sozinhas ao que acontece no canal.'],
    gerenciar_automacoes: ['&', 'Gerenciar automações', 'Editar, pausar e apagar as automações do canal.'],
    executar_automacoes: ['%', 'Executar automações', 'Disparar manualmente uma automação já criada.'],
    ver_logs_de_bots: ['@', 'Ver logs de bots', 'Consultar o registro do que os bots fizeram.'],
    ver_logs_de_integracoes: ['@', 'Ver logs de integrações', 'Consultar os envios e as falhas das integrações.'],
  }),
  ...inCategory('expressoes', {
    criar_emojis: ['@', 'Criar emojis', 'Acrescentar emojis personalizados ao canal.'],
    gerenciar_emojis: ['&', 'Gerenciar emojis', 'Renomear e apagar os emojis do canal.'],
    criar_figurinhas: ['@', 'Criar figurinhas', 'Acrescentar figurinhas à coleção do canal.'],
    gerenciar_figurinhas: ['&', 'Gerenciar figurinhas', 'Renomear e apagar as figurinhas do canal.'],
    criar_efeitos_sonoros: ['@', 'Criar efeitos sonoros', 'Acrescentar sons para tocar nas chamadas.'],
    gerenciar_efeitos_sonoros: ['&', 'Gerenciar efeitos sonoros', 'Renomear e apagar os efeitos sonoros do canal.'],
    criar_badges: ['&', 'Criar badges', 'Criar insígnias para distinguir membros do canal.'],
    gerenciar_badges: ['&', 'Gerenciar badges', 'Editar e apagar as insígnias do canal.'],
    atribuir_badges: ['@', 'Atribuir badges', 'Dar insígnias aos membros e retirá-las.'],
  }),
  ...inCategory('eventos', {
    criar_eventos: ['@', 'Criar eventos', 'Marcar eventos na agenda do canal.'],
    editar_eventos: ['@', 'Editar eventos', 'Mudar o nome, a data e os detalhes de um evento.'],
    cancelar_eventos: ['@', 'Cancelar eventos', 'Desmarcar um evento que ainda não aconteceu.'],
    criar_eventos_recorrentes: [
      '@',
      'Criar eventos recorrentes',
      'Marcar eventos que se repetem em intervalos regulares.',
    ],
    gerenciar_participantes: [
      '@',
      'Gerenciar participantes',
      'Incluir e retirar pessoas da lista de presença de um evento.',
    ],
    enviar_notificacoes_de_eventos: [
      '@',
      'Enviar notificações de eventos',
      'Mandar avisos e lembretes a quem vai a um evento.',
    ],
    iniciar_eventos: ['@', 'Iniciar eventos', 'Dar início a um evento marcado.'],
    encerrar_eventos: ['@', 'Encerrar eventos', 'Dar por terminado um evento em andamento.'],
    ver_estatisticas_de_eventos: [
      '@',
      'Ver estatísticas de eventos',
      'Acompanhar as confirmações e a presença nos eventos.',
    ],
  }),
  ...inCategory('ia', {
    utilizar_assistentes_de_ia: ['•', 'Utilizar assistentes de IA', 'Conversar com os assistentes de IA do canal.'],
    adicionar_assistentes_de_ia: ['&', 'Adicionar assistentes de IA', 'Trazer novos assistentes de IA para o canal.'],
    gerenciar_assistentes_de_ia: [
      '&',
      'Gerenciar assistentes de IA',
      'Configurar, desligar e remover os assistentes de IA.',
    ],
    gerar_resumo_de_conversas: ['•', 'Gerar resumo de conversas', 'Pedir à IA um resumo do que foi dito no canal.'],
    utilizar_traducao: ['•', 'Utilizar tradução', 'Pedir à IA a tradução de mensagens.'],
    utilizar_pesquisa_semantica: [
      '•',
      'Utilizar pesquisa semântica',
      'Procurar mensagens pelo sentido, sem saber as palavras exatas.',
    ],
    gerar_conteudo: ['+', 'Gerar conteúdo', 'Criar textos e imagens com a IA do canal.'],
    gerenciar_conhecimento_do_canal: [
      '&',
      'Gerenciar conhecimento do canal',
      'Escolher os materiais que a IA consulta para responder.',
    ],
    gerenciar_moderacao_por_ia: [
      '&',
      'Gerenciar moderação por IA',
      'Definir o que a IA sinaliza ou barra nas mensagens.',
    ],
    gerenciar_limites_de_ia: ['&', 'Gerenciar limites de IA', 'Definir quanto os membros podem usar a IA.'],
    ver_auditoria_de_ia: ['&', 'Ver auditoria de IA', 'Consultar o que foi pedido à IA e o que ela fez.'],
  }),
  ...inCategory('federacao', {
    gerenciar_federacao_do_canal: [
      '&',
      'Gerenciar federação do canal',
      'Decidir se o canal se abre a outros servidores.',
    ],
    gerenciar_bridges: ['&', 'Gerenciar bridges', 'Criar e desfazer pontes com salas de outras redes.'],
    gerenciar_redes_permitidas: [
      '&',
      'Gerenciar redes permitidas',
      'Manter a lista de redes que podem participar do canal.',
    ],
    bloquear_redes_externas: [
      '&',
      'Bloquear redes externas',
      'Restringir participantes provenientes de redes específicas, quando suportado.',
    ],
    gerenciar_participantes_federados: [
      '&',
      'Gerenciar participantes federados',
      'Controlar o acesso de quem participa por outros servidores.',
    ],
    gerenciar_sincronizacao: ['&', 'Gerenciar sincronização', 'Escolher o que o canal troca com as redes conectadas.'],
    ver_logs_de_federacao: [
      '@',
      'Ver logs de federação',
      'Consultar o registro de conexões e falhas com outras redes.',
    ],
  }),
  ...inCategory('avancado', {
    administrador: ['&', 'Administrador', 'Concede todas as permissões delegáveis do canal.'],
    exportar_mensagens: ['&', 'Exportar mensagens', 'Baixar uma cópia das mensagens do canal.'],
    exportar_relatorios: ['&', 'Exportar relatórios', 'Baixar os relatórios de atividade e de moderação.'],
    exportar_auditoria: ['&', 'Exportar auditoria', 'Baixar uma cópia do registro de auditoria.'],
    gerenciar_retencao_de_mensagens: [
      '&',
      'Gerenciar retenção de mensagens',
      'Configurar o período de armazenamento, dentro dos limites da plataforma.',
    ],
    gerenciar_permissoes_individuais: [
      '&',
      'Gerenciar permissões individuais',
      'Conceder permissões a um membro, sem mudar o cargo dele.',
    ],
    gerenciar_permissoes_temporarias: [
      '&',
      'Gerenciar permissões temporárias',
      'Conceder permissões que expiram depois de um prazo.',
    ],
    gerenciar_solicitacoes_de_privilegios: [
      '&',
      'Gerenciar solicitações de privilégios',
      'Aprovar ou recusar pedidos de cargos e de permissões.',
    ],
  }),
  ...inCategory('geral', {
    transferir_propriedade: ['~', 'Transferir propriedade', 'Passar a titularidade do canal para outra pessoa.'],
    excluir_canal: ['~', 'Excluir canal', 'Pedir a exclusão do canal (bloqueio e prazo de 72 h; exige 2FA).'],
  }),
  ...inCategory('tv_sessoes', {
    gerenciar_tv: ['@', 'Gerenciar TV do canal', 'Escolher o que passa na TV do canal, ligá-la e desligá-la.'],
    assistir_tv: ['•', 'Assistir TV', 'Ver a aba TV do canal.'],
    fazer_pergunta_tv: ['•', 'Fazer perguntas na TV', 'Enviar e apoiar perguntas (/pergunta) para quem apresenta.'],
    criar_sessao_de_voz: ['%', 'Criar sessões de voz', 'Abrir sessões de voz dentro do canal.'],
    gerenciar_sessoes_de_voz: [
      '@',
      'Gerenciar sessões de voz',
      'Alterar e encerrar as sessões de voz de qualquer pessoa.',
    ],
    gerenciar_forum: ['@', 'Gerenciar fórum', 'Ligar e desligar o fórum e organizar suas categorias.'],
  }),
  ...inCategory('publicacoes', {
    ver_seguidores: ['•', 'Ver seguidores', 'Consultar quem segue o canal.'],
    gerenciar_seguidores: ['@', 'Gerenciar seguidores', 'Remover seguidores e decidir quem pode seguir o canal.'],
    publicar_status: ['+', 'Publicar status e stories', 'Publicar status, stories e publicações em nome do canal.'],
    transmitir_live: ['%', 'Iniciar lives do canal', 'Entrar ao vivo em nome do canal.'],
    gerenciar_publicacoes: ['@', 'Gerenciar publicações', 'Editar e apagar o que foi publicado em nome do canal.'],
  }),
];

/**
 * The native roles, highest first, and the place where a role symbol gets its rank; the symbol
 * type alone has no order. To see who holds a permission by default, find the level of its symbol
 * and take the roles at or above it: '%' is 25, so halfop, op at 50, admin at 100 and owner at 200
 * hold it, while voice at 10 and member at 0 do not. `as const` keeps the literal types but does
 * not check the symbols against `NativeIndicator`, so the two must be kept in step by hand.
 * Ordinary members have '•' here but an empty symbol in the member groups.
 */
const roles = [
  {
    id: 'owner',
    indicator: '~',
    name: 'Proprietário',
    nameEn: 'Owner',
    level: 200,
    description: 'Controle absoluto e titularidade do canal.',
  },
  {
    id: 'admin',
    indicator: '&',
    name: 'Administrador',
    nameEn: 'Admin',
    level: 100,
    description: 'Administração geral do canal.',
  },
  {
    id: 'op',
    indicator: '@',
    name: 'Operador',
    nameEn: 'Operator',
    level: 50,
    description: 'Gerenciamento e moderação do canal.',
  },
  {
    id: 'halfop',
    indicator: '%',
    name: 'Semioperador',
    nameEn: 'Half Operator',
    level: 25,
    description: 'Moderação com privilégios limitados.',
  },
  {
    id: 'voice',
    indicator: '+',
    name: 'Voz',
    nameEn: 'Voice',
    level: 10,
    description: 'Pode falar mesmo com o canal moderado.',
  },
  { id: 'member', indicator: '•', name: 'Membro', nameEn: 'Member', level: 0, description: 'Participante comum.' },
] as const;

/** Everything that a role of a channel can be allowed. */
export const PERMISSION_CATALOG = { version: 1, categories, permissions, roles };
