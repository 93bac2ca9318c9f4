/**
 * Holds the script of the demo: two tables of written chat, and the shapes of their entries.
 * Nothing is computed here; makeChannel and makeTalk take an entry, create the room and have tell
 * parse the text. Nicks tie it together, since staff, speakers and the people of a talk are looked
 * up in one map of accounts. The position of a line matters as much as its words: it sets the time
 * of the message and what a "^" answer points to, so adding or removing a line can change others.
 */
export interface DemoChannel {
  /**
   * Written without "#", which makeChannel puts in front itself in the welcome text. The name is
   * also how the safety part of the demo finds a channel again: jogos, musica, cinema and ajuda
   * are asked for through channelNamed, and the shares of screen time use the first two as keys.
   * Renaming one of these four here means changing it there as well. Mentions within the talks,
   * such as #receitas in cafe, are plain text that the seeding doesn't check, so they have to be
   * kept in step by hand.
   */
  name: string;
  /**
   * Handed to createChannel as it stands, without the parsing that the talk gets, so "*" or
   * brackets have no special meaning for the seeding. What it says has to agree with the rest by
   * hand: in jogos it announces a game at 21h, and rafael writes there that he will arrive at
   * 21h10. The channel xadrez even gives its password here, the same one that demoSearch sets once
   * the room exists.
   */
  topic: string;
  /** Who has a role, with its sign before the nick; a channel without a founder (~) isn't registered. */
  staff: string;
  /** Anybody may join when it is absent. */
  entryMode?: 'invite';
  /**
   * Becomes the items of a rules record, with version 1 and a welcome text built from the name, in
   * the channel's own state event. Leaving the field out skips that write, and the welcome with
   * it. An empty array is not the same as none: it is truthy, so it would write a welcome with no
   * items. The write merges with what the event holds, so a channel with both `system` and rules
   * would keep the marks set just before. In the table below only cafe has rules, three of them.
   */
  rules?: string[];
  /** A channel of the network itself, without a founder. */
  system?: true;
  /**
   * One message a line, a blank line for a long pause. After the nick: "^2" answers the message two lines above, "*"
   * tells what somebody does, a picture's name shows one. Reactions stand at the end, with how many gave each.
   */
  talk: string;
}

/**
 * Both ends of a text are trimmed, so the line break after the opening quote costs nothing.
 * Inside, a line has to start in the first column: an indented one matches neither the search for
 * nicks nor the line pattern, and is left out. A long pause needs a truly empty line, because one
 * with spaces counts as text in timesOf and gets seconds instead of 14 hours. Speaking also makes
 * somebody a member, so removing a person's last line takes them out of the channel, unless they
 * have a role or are a visitor.
 */
export const CHANNELS: DemoChannel[] = [
  {
    name: 'cafe',
    topic: 'Café passado na hora e conversa fiada ☕',
    staff: '~duda @leo +bia',
    rules: ['Respeito com todo mundo.', 'Nada de propaganda.', 'Café com açúcar não é motivo de briga.'],
    talk: `
duda: bom dia, gente! quem já passou o café? [☕4]
caio: aqui saiu agora, coado no pano como manda a minha vó [❤️3]
leo: vocês acordam cedo demais pra um domingo
duda ^1: são nove e meia, leo 😂 [😂5]
bia: alguém conhece uma torrefação boa em BH? acabou o meu
tiago ^1: tem uma na Savassi que torra toda quinta, te passo o endereço
bia: quero! obrigada
luiza: eu parei com açúcar faz um mês e agora não consigo voltar
caio: bem-vinda ao lado sem volta [👏2]
leo *: vai ligar a cafeteira em sinal de protesto
duda: protesto com cheirinho bom, aprovado

yara: boa noite! hoje aqui esfriou, deu até pra usar cobertor
pedro: em que cidade?
yara ^1: Curitiba, né, onde mais [😂4]
camila: aqui no Recife eu dormi com dois ventiladores
pedro: o Brasil cabe inteiro neste canal
duda canela: fiz rosca de canela pra acompanhar, olhem isso [😍6 🤤3]
luiza ^1: manda a receita AGORA
duda: deixei no #receitas 😉
bia: esse canal acaba com qualquer dieta
leo: dieta começa segunda, é lei

marina: cheguei! o que eu perdi?
caio ^1: rosca de canela, dois ventiladores e um protesto [😂3]
marina: perfeito, um dia normal
duda: marina, você vem no café de sábado? a gente marcou às 10h
`,
  },
  {
    name: 'futebol',
    topic: 'Rodada, resenha e cartola. Sem briga de torcida!',
    staff: '~tiago @joao %pedro',
    talk: `
joao: que jogo foi esse ontem??? eu tô sem voz [🔥4]
tiago: dois gols depois dos 40, meu coração não aguenta
pedro: eu desliguei aos 38 achando que tinha acabado
joao ^1: NÃO ACREDITO [😂7]
pedro: minha esposa me contou o resultado no café da manhã
rafael: o goleiro pegou tudo, justiça seja feita
vitor: o juiz também viu coisa que ninguém viu
tiago: sem juiz no canal, por favor, a gente fica até amanhã
rafael: justo
joao: quem escalou o lateral no cartola se deu bem
gabi: eu! 14 pontos só dele [👏3]
vitor: eu escalei o reserva dele. nem entrou.
gabi ^1: meus sentimentos 🕯️ [😂4]

tiago: pelada de quinta confirmada? falta um pro gol
pedro: eu vou, mas no gol não, da última vez fiquei sem dedo
joao: vou de goleiro se alguém levar água pra mim
tiago: fechado. 20h na quadra da praça
rafael: conta comigo
camila: mulher joga também ou é clube do bolinha?
tiago ^1: joga sim! a luiza é a artilheira do mês [💪5]
camila: então tô dentro
joao: agora ficou sério
rafael *: procura as chuteiras no armário
`,
  },
  {
    name: 'musica',
    topic: 'O que você está ouvindo agora? 🎧',
    staff: '~nina @vitor +yara',
    talk: `
nina: descobri um disco de choro de 1978 num sebo, que coisa linda [🎶4]
vitor: choro de domingo é outra vida
yara: alguém aqui toca? comecei cavaquinho e meus dedos pedem socorro
nina ^1: duas semanas e o calo aparece, confia
vitor: eu toco baixo, ou seja, ninguém me escuta [😂6]
leo: o baixo só se nota quando falta
vitor ^1: vou emoldurar essa frase
gabi: indicação de show em São Paulo esse mês?
nina: tem roda de samba de graça no centro todo sábado à tarde
gabi: já sei meu sábado
luiza: levem água e chapéu, da última vez eu fritei

vitor: montei uma lista só com baião e forró antigo, quem quer?
marina: eu quero!
luiza: eu
caio: manda
yara: essa lista salva qualquer faxina [🧹3]
nina: faxina com forró rende o dobro, é ciência
vitor: 42 músicas, duas horas e meia de varanda limpa
marina ^1: testado e aprovado, minha cozinha brilha [✨4]
nina: alguém sabe afinar pandeiro de couro no frio?
yara: perto do fogão, mas PERTO, não em cima
nina: ouvi experiência nessa frase [😂5]
`,
  },
  {
    name: 'cinema',
    topic: 'Filmes e séries. Spoiler só com aviso! 🍿',
    staff: '~camila @gabi',
    talk: `
camila: vi o documentário dos peixes do Pantanal, que fotografia! [🐟3]
gabi: tá em cartaz ainda?
camila: até quarta, na sala pequena
pedro: eu durmo em documentário, mas durmo feliz
gabi ^1: crítica de cinema do ano [😂4]
rafael: alguém pra maratona de filme de faroeste no feriado?
joao: se tiver pipoca salgada eu vou
camila: pipoca doce é pecado?
joao ^1: é, e você sabe disso
camila: divergimos, mas nos respeitamos [🍿5]
tiago: terminei a série do farol. sem spoiler: que final!!
gabi: NÃO FALA NADA tô no episódio 3
tiago: minha boca é um túmulo
bia: a pessoa que faz a trilha sonora merece um prêmio
gabi: isso pode falar, e concordo

camila: enquete informal: cinema sozinho, sim ou não?
luiza: sim, e ainda escolho a melhor poltrona
leo: sim, ninguém me pergunta o que tá acontecendo
pedro: não, eu preciso de alguém pra me acordar [😂8]
marina: sim! terça à tarde, sala vazia, paz
camila: sim venceu. pedro, você vai comigo então
pedro: prometo roncar baixo
`,
  },
  {
    name: 'receitas',
    topic: 'Receita testada por gente de verdade',
    staff: '~luiza @duda +camila',
    talk: `
duda: rosca de canela, como prometido: 500 g de farinha, 1 sachê de fermento, 250 ml de leite morno, 2 ovos, 80 g de manteiga [❤️6]
duda: sova 10 minutos, cresce 1 hora, recheia com manteiga, açúcar mascavo e canela, mais 30 minutos e forno a 180
luiza: salvei nos favoritos e no coração
bia: dá pra fazer com farinha integral?
duda ^1: metade e metade fica ótimo, só integral fica pesada
camila: alguém tem receita de bolo de rolo que não rache?
luiza: o segredo é enrolar quente, num pano úmido
camila ^1: tentei frio três vezes 🤦‍♀️ [😂3]
caio: meu pão de queijo murcha quando sai do forno, help
duda: abriu o forno antes da hora?
caio: talvez
duda: caio
caio: abri cinco vezes [😂9]
luiza: pão de queijo sente a ansiedade

camila rolo: DEU CERTO!!! olhem esse bolo de rolo [👏8 😍4]
luiza: sem uma rachadura! orgulho
duda: merece moldura
marina: que lindo, deu fome
yara: moqueca: leite de coco entra no começo ou no fim?
camila ^1: no fim, e fogo baixo. e coentro à vontade
pedro: coentro não!!
camila: pedro, a porta é ali [😂7]
yara: coentro num potinho à parte, pela paz mundial
luiza: diplomacia culinária 👏
`,
  },
  {
    name: 'tecnologia',
    topic: 'Programação, gambiarra e café. Dúvida boba não existe',
    staff: '~vitor @rafael %nina',
    talk: `
rafael: passei quatro horas num erro que era uma vírgula [😂8]
vitor: só quatro? tá evoluindo
gabi: eu comecei a programar esse mês, por onde vocês começaram?
vitor ^1: copiando joguinho de revista e mudando as cores
nina: fazendo uma página horrível com fundo de estrelas
rafael: com contador de visitas, que só eu visitava [😂5]
gabi: então tô no caminho certo kkk
leo: dica: faça uma coisa pequena que você mesma use
gabi: tô fazendo uma lista de compras que avisa quando acaba o café
leo: já tem usuário esperando: eu [☕4]
joao: alguém entende de roteador? o wifi morre quando ligo o micro-ondas
vitor ^1: os dois usam a mesma faixa, muda pra 5 GHz
joao: funcionou!!! meu herói [🦸3]

nina: boa tarde! alguém já usou placa solar pequena pra alimentar sensor?
vitor: já, com bateria de lanterna. aguenta uns dois dias nublados
nina: é pra medir a umidade da horta
rafael: horta com telemetria, o futuro chegou [🌱5]
nina: os tomates agora me mandam mensagem
gabi ^1: e você responde? [😂6]
nina: só depois do expediente
marina: rafael, depois me ajuda a fazer backup do celular?
rafael: claro, hoje à noite?
marina: fechado
`,
  },
  {
    name: 'viagens',
    topic: 'Roteiros, perrengues e passagens baratas',
    staff: '~bia @caio',
    talk: `
bia serra: voltei da serra! olhem o que eu vi da janela [😍7]
caio: que vista! foi de ônibus?
bia ^1: fui, 6 horas, mas o caminho é metade da viagem
yara: fez muito frio?
bia: 3 graus de manhã. eu dormi de gorro
leo: meu sonho e meu pesadelo
tiago: alguém já foi pra Chapada em julho?
caio: já, é seco e o céu à noite é absurdo
tiago: tem que ter carro?
caio: ajuda, mas dá pra dividir com o pessoal da pousada
luiza: levem bota já amaciada!! falo por experiência [🩹4]
bia: conta o perrengue
luiza: trilha de 12 km, bota nova, voltei de chinelo
leo ^1: aventura em dois atos [😂6]

camila praia: hoje o fim de tarde aqui estava assim [🧡9]
marina: eu moro no lugar errado
camila: a porta tá aberta, traz protetor
rafael: passagem pra Recife tá barata em agosto, hein
camila: marina e rafael, vou cobrar
bia: montamos uma excursão do canal?
caio: eu levo o café
tiago: eu levo a bola
luiza: eu levo o kit de curativo [😂8]
`,
  },
  {
    name: 'livros',
    topic: 'Clube do livro: este mês, contos curtos 📚',
    staff: '~yara @camila +marina',
    talk: `
yara: já escolheram o conto da semana?
marina: eu voto no do relógio, li duas vezes
camila: o do relógio tem o melhor começo que li este ano
leo: eu ainda tô no prefácio, me deixem [😂3]
yara: leo, são doze páginas
leo: páginas DENSAS
nina: li no ônibus e passei do ponto [😂5]
marina ^1: melhor elogio possível pra um livro
gabi: alguém empresta o volume dois? a fila da biblioteca tá enorme
yara: eu! levo no café de sábado
gabi: você é um anjo
pedro: audiolivro conta como ler?
camila: conta
leo: conta
yara: conta, e lavar louça fica até bom [👏4]

marina: terminei! alguém mais achou que o relógio parado era de propósito?
camila: AAAA eu também!
yara ^2: cuidado com o spoiler pro leo
leo: já tô na página 4, podem falar à vontade, eu esqueço [😂6]
nina: o narrador não é confiável desde a primeira linha
marina: vou reler com isso na cabeça
yara: encontro domingo às 16h aqui no canal. tragam chá
`,
  },
  {
    name: 'plantas',
    topic: 'Do cacto ao quintal. Aqui se rega com carinho 🌱',
    staff: '~nina @luiza',
    talk: `
luiza: minha samambaia tá triste, o que eu faço?
nina: sol direto?
luiza: um pouquinho de manhã
nina ^1: tira do sol e borrifa água. samambaia é dramática [😂4]
pedro: eu mato até cacto, tem salvação?
nina: jiboia. é impossível matar
pedro: desafio aceito
pedro: ... tenho más notícias [😂9]
nina: EM TRÊS DIAS?
joao: respeito pela velocidade
yara ipe: o ipê da minha rua abriu hoje! [💛11]
luiza: que amarelo!! parece pintura
caio: dura uma semana e vale o ano inteiro

nina: horta da varanda: manjericão, cebolinha e um tomate teimoso
marina: tomate em vaso dá certo?
nina ^1: dá, vaso grande e muito sol. e conversa com ele
marina: sobre o quê?
nina: sobre molho não, que assusta [😂7]
luiza: notícia boa: a samambaia reagiu!
nina: eu disse, é só drama
pedro: comprei uma suculenta de plástico
nina: pedro, essa você vai regar e ela vai mofar [😂8]
`,
  },
  {
    name: 'jogos',
    topic: 'Tabuleiro, celular e videogame. Hoje tem partida às 21h',
    staff: '@gabi +joao',
    talk: `
gabi: noite de tabuleiro hoje! quem vem?
joao: eu
leo: eu, se não for aquele de quatro horas
gabi ^1: é o de quarenta minutos
leo: da última vez quarenta minutos foram quatro horas [😂5]
tiago: porque você lê cada carta em voz alta
leo: com interpretação!
rafael: chego 21h10, guardem meu lugar
joao: guardado, ao lado da pipoca
vitor: alguém joga xadrez por mensagem? uma jogada por dia
rafael: topo. e4
vitor: e5
rafael: Cf3
vitor: essa partida termina em 2031 [😂6]

gabi: placar de ontem: joao 2, tiago 1, leo interpretou muito bem
leo *: agradece ao público
marina: perdi ontem, quando tem de novo?
gabi: sexta! e tem expansão nova
tiago: expansão = mais cartas pro leo ler
joao: levo almofada
`,
  },
  {
    name: 'bairro',
    topic: 'Avisos da vizinhança',
    staff: '@pedro',
    talk: `
pedro: gente, faltou luz na rua de cima também?
camila: faltou, a companhia disse que volta às 18h
pedro: obrigado! vou aproveitar e ler
joao: achei um gato cinza na portaria, muito manso, é de alguém?
luiza: É O BOLINHA!!! tô descendo [❤️9]
joao ^1: ele tá no meu colo e não quer sair
luiza: ele é assim com todo mundo, menos comigo [😂7]
pedro: final feliz do dia
bia: feira de orgânicos amanhã na praça, das 7 às 12
camila: vou cedo, quem quiser carona pra sacola pesada me chama

tiago: o portão da garagem tá batendo, já avisei o síndico
pedro: ele disse que o técnico vem terça
rafael: até lá, devagarinho pra fechar
bia: sobrou muda de alecrim, quem quer?
marina: eu quero!
bia: deixo na sua porta
`,
  },
  {
    name: 'ajuda',
    topic: 'Dúvidas sobre o Vorla? Pergunte aqui',
    system: true,
    staff: '@leo @nina',
    talk: `
gabi: oi! como faço pra mudar a cor do que eu escrevo?
nina: na bolinha ao lado do emoji, ou em Configurações › Privacidade. ela fica até você trocar
gabi: achei! obrigada [👍2]
pedro: o que quer dizer o @ antes do nome de vocês?
leo ^1: operador: cuida do canal. o ~ é de quem fundou, o + é voz
joao: dá pra silenciar um canal só de noite?
leo: dá! menu do canal › Notificações, tem por 1, 8 ou 24 horas
joao: resolvido!

yara: criei um canal e ele sumiu quando todo mundo saiu
nina ^1: canal sem registro é assim mesmo. registra pelo menu do canal que ele fica
yara: entendi, valeu!
camila: como respondo a uma mensagem específica?
leo: segura o dedo nela e escolhe Responder
camila ^1: assim? [👏4]
leo: exatamente assim
`,
  },
];

/**
 * Needs less than a channel: no topic, roles or rules, because makeTalk creates a room whose
 * members are just the people named. The optional field chooses between two kinds: with a name it
 * is a group, and without one it is marked as direct and entered in the `m.direct` data of both
 * sides. The time is not part of an entry; the caller passes the moment of the last message.
 * demoFamily writes an entry of this shape in place for marina and bel, so a new required field
 * has to be added there too.
 */
export interface DemoTalk {
  /**
   * The first nick creates the room and invites the rest, who then join. Without a name there
   * should be exactly two, as the creator's `m.direct` data gets only the second nick. Speakers
   * are not gathered from the text as they are for channels, so everybody who writes has to be
   * listed here, and each nick needs an account. A pair should stand in one direct entry only: a
   * second room would replace the first in `m.direct` instead of being added to it.
   */
  people: string[];
  /** Present for groups only. */
  name?: string;
  /**
   * Same notation as in a channel, but with fewer people to react. The author is left out, so in a
   * direct talk a sign gets one reaction at most, and in the group of four a count of 3, as on
   * marina's first picture, takes everyone else. Times are reckoned back from the end: the three
   * lines of marina and caio have pauses of 20, 99 and 178 seconds, so they stand 277 and 178
   * seconds before the end and right on it. Brackets that close a line after a space are read as
   * reactions, not as text.
   */
  talk: string;
}

/** The groups and direct conversations of the demo accounts, in the same form. */
export const TALKS: DemoTalk[] = [
  {
    people: ['marina', 'duda', 'caio', 'rafael'],
    name: 'Café de sábado',
    talk: `
duda: gente, sábado às 10h aqui em casa, confirmado?
caio: confirmadíssimo! levo o pão de queijo
rafael: murcho ou inteiro? [😂2]
caio ^1: surpresa

marina: fiz um teste hoje, o que acham?
marina canela: ficou meio torta, mas cheira bem [😍3]
marina rolo: e essa é a versão chique
duda: PODE TRAZER AS DUAS
rafael: eu provo primeiro, por segurança
marina: muito nobre da sua parte 😄
`,
  },
  {
    people: ['marina', 'duda'],
    talk: `
duda: oii! tudo certo pra sábado?
marina: tudo! levo o quê?
duda: só a fome 😄 [❤️1]
marina: isso eu garanto
duda: e se der, aquele livro do relógio
`,
  },
  {
    people: ['marina', 'caio'],
    talk: `
caio: marina, você ainda tem aquela lista de forró?
marina: tenho! te mando hoje
caio: valeu! a faxina agradece [😂1]
`,
  },
  {
    people: ['rafael', 'duda'],
    talk: `
rafael: duda, a rosca de canela ficou perfeita
duda: sabia! você sovou os dez minutos?
rafael: sovei nove
duda: eu SINTO essas coisas [😂1]
`,
  },
  {
    people: ['rafael', 'caio'],
    talk: `
caio: quinta tem pelada, você vai mesmo?
rafael: vou, achei as chuteiras
caio: milagre!
`,
  },
  {
    people: ['marina', 'rafael'],
    talk: `
marina: oi! hoje à noite dá pra ver o backup?
rafael: dá sim, 20h?
marina: combinado, obrigada 🙏 [👍1]
`,
  },
];
