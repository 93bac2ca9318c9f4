import type { ZembarooTheme } from '../../../../src/community/zembaroo';

/**
 * The questions, by theme and subject; a subject can be asked for as a theme of its own. Each question is a card's
 * title and has to make sense without the choices. Under it stand the right answer, with its other spellings after "=",
 * and four wrong ones.
 */
export const BANK: Record<ZembarooTheme, Record<string, string>> = {
  geral: {
    arte: `
Quem pintou a Mona Lisa?
  Leonardo da Vinci = Da Vinci = Leonardo | Michelangelo | Rafael | Botticelli | Caravaggio
Que pintor holandês fez o quadro “A Noite Estrelada”, de 1889?
  Van Gogh = Vincent van Gogh | Rembrandt | Vermeer | Mondrian | Escher
Quem pintou o painel “Guernica”?
  Pablo Picasso = Picasso | Salvador Dalí | Joan Miró | Francisco de Goya | Diego Velázquez`,
    literatura: `
Quem escreveu “Dom Quixote”?
  Miguel de Cervantes = Cervantes | Lope de Vega | García Lorca | Dante Alighieri | Molière
Quem escreveu o poema épico “Os Lusíadas”?
  Luís de Camões = Camões = Luís Vaz de Camões | Fernando Pessoa | Gil Vicente | Eça de Queirós | Bocage
Em que cidade italiana vivem as famílias de “Romeu e Julieta”?
  Verona | Veneza | Florença | Nápoles | Milão`,
    música: `
Quantas teclas tem um piano de concerto padrão?
  88 = oitenta e oito = 88 teclas | 61 | 76 | 92 | 100
Em que cidade inglesa os Beatles se formaram?
  Liverpool | Londres | Manchester | Birmingham | Bristol
Quem compôs os concertos para violino “As Quatro Estações”?
  Vivaldi = Antonio Vivaldi | Mozart | Bach | Chopin | Verdi`,
    história: `
Em que ano caiu o Muro de Berlim?
  1989 | 1961 | 1979 | 1985 | 1991
Em que ano terminou a Segunda Guerra Mundial?
  1945 | 1918 | 1939 | 1942 | 1950
Que povo construiu a cidade de Machu Picchu?
  Incas = inca = povo inca | Maias | Astecas | Olmecas | Guaranis
Que vulcão soterrou Pompeia no ano 79?
  Vesúvio = monte Vesúvio | Etna | Stromboli | Krakatoa | Fuji
Quem foi a primeira pessoa a pisar na Lua?
  Neil Armstrong = Armstrong | Buzz Aldrin | Iuri Gagarin | Michael Collins | John Glenn`,
    esportes: `
No vôlei de quadra, quantos jogadores de cada time ficam em jogo?
  6 = seis = 6 jogadores | 4 | 5 | 7 | 8
Em que país surgiu o judô?
  Japão | China | Coreia do Sul | Tailândia | Mongólia
Quantas casas tem um tabuleiro de xadrez?
  64 = sessenta e quatro = 64 casas | 36 | 49 | 81 | 100
Que cidade sediou os primeiros Jogos Olímpicos modernos, em 1896?
  Atenas | Paris | Londres | Roma | Estocolmo`,
    futebol: `
Que país venceu a primeira Copa do Mundo de futebol, em 1930?
  Uruguai | Argentina | Brasil | Itália | Alemanha`,
    culinária: `
Que fruta é a base do guacamole?
  Abacate = avocado | Manga | Goiaba | Kiwi | Mamão`,
  },

  ciencia: {
    astronomia: `
Qual é o maior planeta do Sistema Solar?
  Júpiter | Saturno | Netuno | Urano | Terra
Qual é o planeta mais próximo do Sol?
  Mercúrio | Vênus | Marte | Terra | Netuno
Que planeta do Sistema Solar tem a superfície mais quente?
  Vênus | Mercúrio | Marte | Terra | Urano
Como se chama a galáxia em que fica o Sistema Solar?
  Via Láctea | Andrômeda | Grande Nuvem de Magalhães | Sombreiro | Triângulo
Qual é a maior lua de Saturno?
  Titã = Titan | Europa | Ganimedes | Encélado | Fobos`,
    química: `
Que elemento químico tem o símbolo Au?
  Ouro | Prata | Alumínio | Argônio | Cobre
Qual é o gás mais abundante na atmosfera da Terra?
  Nitrogênio = gás nitrogênio = azoto = N2 | Oxigênio | Gás carbônico | Argônio | Hidrogênio
Que elemento químico tem o número atômico 1?
  Hidrogênio | Hélio | Lítio | Carbono | Oxigênio
De que elemento químico é feito o diamante?
  Carbono | Silício | Cálcio | Enxofre | Boro
Que metal, usado em termômetros antigos, é líquido à temperatura ambiente?
  Mercúrio | Chumbo | Estanho | Zinco | Níquel`,
    biologia: `
Qual é o maior órgão do corpo humano?
  Pele | Fígado | Pulmão | Cérebro | Estômago
Que órgão do corpo humano produz a insulina?
  Pâncreas | Fígado | Baço | Rim | Tireoide
Qual é o osso mais longo do corpo humano?
  Fêmur | Tíbia | Úmero | Fíbula | Rádio
Que pigmento dá a cor verde às folhas?
  Clorofila | Melanina | Caroteno | Hemoglobina | Antocianina
Quantos corações tem um polvo?
  3 = três = 3 corações | 1 | 2 | 4 | 8
Quem publicou “A Origem das Espécies”, em 1859?
  Charles Darwin = Darwin | Gregor Mendel | Louis Pasteur | Lamarck | Lineu`,
    física: `
Qual é a unidade de força do Sistema Internacional?
  Newton | Joule | Watt | Pascal | Ampere
Quem formulou a teoria da relatividade geral?
  Albert Einstein = Einstein | Isaac Newton | Niels Bohr | Max Planck | Galileu Galilei
Que partícula do átomo tem carga elétrica negativa?
  Elétron = elétrons = eletrão | Próton | Nêutron | Fóton | Pósitron
Qual é a unidade de resistência elétrica do Sistema Internacional?
  Ohm = ohms | Volt | Ampere | Farad | Tesla`,
  },

  geografia: {
    capitais: `
Qual é a capital da Austrália?
  Camberra = Canberra | Sydney | Melbourne | Perth | Brisbane
Qual é a capital do Canadá?
  Ottawa = Otava | Toronto | Montreal | Vancouver | Calgary
Qual é a capital da Turquia?
  Ancara = Ankara | Istambul | Esmirna | Antália | Bursa
Qual é a capital do Peru?
  Lima | Cusco | Quito | La Paz | Arequipa
Qual é a capital do Marrocos?
  Rabat = Rabate | Casablanca | Marraquexe | Fez | Tânger
Qual é a capital de Angola?
  Luanda | Maputo | Benguela | Bissau | Huambo
Qual é a capital da Noruega?
  Oslo | Estocolmo | Copenhague | Helsinque | Bergen`,
    países: `
Qual é o maior país do mundo em área?
  Rússia = Federação Russa | Canadá | China | Estados Unidos | Brasil
Qual é o menor país do mundo em área?
  Vaticano = Cidade do Vaticano | Mônaco | San Marino | Nauru | Liechtenstein
Em que país fica o Taj Mahal?
  Índia | Paquistão | Irã | Nepal | Bangladesh
Qual é o único país que faz fronteira terrestre com Portugal?
  Espanha | França | Andorra | Marrocos | Itália
Além do Paraguai, que país da América do Sul não tem litoral?
  Bolívia | Uruguai | Equador | Suriname | Colômbia
Em que país fica o monte Kilimanjaro?
  Tanzânia | Quênia | Etiópia | Uganda | Moçambique`,
    natureza: `
Qual é o maior oceano do planeta?
  Pacífico = oceano Pacífico | Atlântico | Índico | Ártico | Antártico
Qual é o maior deserto quente do mundo?
  Saara = Sahara = deserto do Saara | Kalahari | Deserto da Arábia | Sonora | Namibe
Em que cordilheira fica o monte Everest?
  Himalaia = Himalaias = cordilheira do Himalaia | Andes | Alpes | Cáucaso | Pireneus
Que rio atravessa a cidade do Cairo?
  Nilo = rio Nilo | Tigre | Eufrates | Jordão | Congo
Qual é a montanha mais alta da América do Sul?
  Aconcágua = monte Aconcágua | Chimborazo | Pico da Neblina | Huascarán | Cotopaxi
Qual é o lago mais profundo do mundo?
  Baikal = Baical = lago Baikal = lago Baical | Titicaca | Vitória | Superior | Tanganica
Que estreito separa a Espanha do Marrocos?
  Gibraltar = estreito de Gibraltar | Bósforo | Bering | Ormuz | Magalhães`,
  },

  brasil: {
    história: `
Em que ano foi proclamada a Independência do Brasil?
  1822 | 1789 | 1808 | 1831 | 1889
Qual foi a primeira capital do Brasil?
  Salvador | Rio de Janeiro | Olinda | São Vicente | Ouro Preto
Em que ano foi assinada a Lei Áurea?
  1888 | 1850 | 1871 | 1885 | 1889
Que presidente inaugurou Brasília, em 1960?
  Juscelino Kubitschek = Juscelino = Kubitschek = JK | Getúlio Vargas | Jânio Quadros | João Goulart | Eurico Dutra
Por que apelido ficou conhecido Joaquim José da Silva Xavier?
  Tiradentes | Aleijadinho | Lampião | Anhanguera | Zumbi
Que brasileiro voou com o 14-Bis em Paris, em 1906?
  Santos Dumont = Alberto Santos Dumont = Dumont | Augusto Severo | Oswaldo Cruz | Cândido Rondon | Barão de Mauá`,
    estados: `
Qual é o maior estado brasileiro em área?
  Amazonas | Pará | Mato Grosso | Minas Gerais | Bahia
Qual é o menor dos 26 estados brasileiros em área?
  Sergipe | Alagoas | Rio de Janeiro | Espírito Santo | Paraíba
Em que estado ficam as Cataratas do Iguaçu, do lado brasileiro?
  Paraná | Santa Catarina | Rio Grande do Sul | Mato Grosso do Sul | São Paulo
A que estado pertence o arquipélago de Fernando de Noronha?
  Pernambuco | Rio Grande do Norte | Paraíba | Ceará | Bahia`,
    capitais: `
Qual é a capital do Tocantins?
  Palmas | Araguaína | Porto Velho | Boa Vista | Macapá
Qual é a capital do Piauí?
  Teresina | Parnaíba | São Luís | Aracaju | Maceió`,
    natureza: `
Que rio brasileiro é chamado de Velho Chico?
  São Francisco = rio São Francisco | Tocantins | Araguaia | Parnaíba | Tietê
Qual é o ponto mais alto do Brasil?
  Pico da Neblina = Neblina | Pico da Bandeira | Monte Roraima | Pico das Agulhas Negras | Pedra da Mina`,
    literatura: `
Quem escreveu “Dom Casmurro”?
  Machado de Assis = Machado | José de Alencar | Lima Barreto | Aluísio Azevedo | Jorge Amado
Como se chama a cachorra do romance “Vidas Secas”?
  Baleia | Sereia | Piaba | Pintada | Estrela`,
    arte: `
Quem pintou o quadro “Abaporu”?
  Tarsila do Amaral = Tarsila | Anita Malfatti | Candido Portinari | Di Cavalcanti | Lasar Segall`,
    música: `
Que sanfoneiro ficou conhecido como o Rei do Baião?
  Luiz Gonzaga = Luís Gonzaga = Gonzaga = Gonzagão | Dominguinhos | Sivuca | Jackson do Pandeiro | Genival Lacerda`,
    futebol: `
Em que ano o Brasil ganhou a sua primeira Copa do Mundo de futebol?
  1958 | 1950 | 1954 | 1962 | 1970`,
    culinária: `
De que raiz vem a goma da tapioca?
  Mandioca = aipim = macaxeira | Inhame | Batata-doce | Cará | Beterraba`,
  },

  tecnologia: {
    computadores: `
Quantos bits tem um byte?
  8 = oito = 8 bits | 2 | 4 | 16 | 32
Como se escreve, em decimal, o número binário 1010?
  10 = dez | 5 | 8 | 12 | 20
Que elemento químico é a base da maioria dos chips de computador?
  Silício | Cobre | Lítio | Alumínio | Ouro
Qual é a sigla em inglês da unidade central de processamento?
  CPU | GPU | RAM | SSD | USB
Qual é a sigla da memória de trabalho que se apaga ao desligar o computador?
  RAM = memória RAM | ROM | SSD | DVD | BIOS
Como se chama o menor ponto de uma imagem digital?
  Pixel | Byte | Vetor | Quadro | Ícone
No sistema de cores RGB, que cor a letra G representa?
  Verde = green | Cinza | Dourado | Grená | Azul`,
    internet: `
Quem inventou a World Wide Web?
  Tim Berners-Lee = Berners-Lee | Vint Cerf | Alan Turing | Dennis Ritchie | Ray Tomlinson
Que código de erro do HTTP quer dizer “não encontrado”?
  404 = erro 404 | 200 | 301 | 403 | 500
Qual é a sigla do sistema que traduz nomes de sites em endereços IP?
  DNS | FTP | VPN | SSH | NAT
Quantos bits tem um endereço IPv4?
  32 = trinta e dois = 32 bits | 8 | 16 | 64 | 128
Que rede criada nos Estados Unidos em 1969 deu origem à internet?
  Arpanet | Ethernet | Usenet | Bitnet | Minitel`,
    programação: `
Que linguagem de programação foi criada por Guido van Rossum?
  Python | Ruby | Perl | Java | Pascal
Que linguagem de programação nasceu na PUC-Rio, em 1993?
  Lua | Elixir | Ruby | Go | Rust
Quem criou o núcleo do sistema Linux, em 1991?
  Linus Torvalds = Torvalds = Linus | Richard Stallman | Ken Thompson | Andrew Tanenbaum | Steve Wozniak
Que matemática do século XIX é lembrada como a primeira programadora?
  Ada Lovelace = Lovelace = Ada | Grace Hopper | Marie Curie | Emmy Noether | Sophie Germain
Qual é a sigla da linguagem de marcação das páginas da web?
  HTML | CSS | SQL | PHP | HTTP`,
    invenções: `
Quem recebeu, em 1876, a patente do telefone?
  Graham Bell = Alexander Graham Bell = Bell | Thomas Edison | Nikola Tesla | Samuel Morse | Guglielmo Marconi
Que alemão imprimiu a Bíblia com tipos móveis, no século XV?
  Gutenberg = Johannes Gutenberg | Lutero | Kepler | Dürer | Leibniz
Como se chamava o primeiro satélite artificial, lançado em 1957?
  Sputnik = Sputnik 1 = Sputnik I | Vostok | Explorer | Telstar | Voyager`,
  },
};
