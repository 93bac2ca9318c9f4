/** The privacy notice bundled with the app. */
export const LEGAL_PRIVACIDADE_MD = `# Aviso de Privacidade do Vorla

Este aviso conta quais dados o Vorla guarda, para quê, por quanto tempo e o que você pode pedir. Ele segue a Lei Geral de Proteção de Dados (LGPD, Lei 13.709/2018) e, para quem está na União Europeia, o regulamento europeu (GDPR).

## 1. Quem responde pelos seus dados

Quem opera o servidor do Vorla em que você criou a conta é o controlador dos dados. Para falar com a pessoa encarregada da proteção de dados, abra um pedido em **Você › Pedir ajuda à equipe**, com o assunto "privacidade".

## 2. O que guardamos

**Conta**

- Seu apelido, seu nome de exibição, sua foto e a senha em uma forma que não permite lê-la.
- E-mail e telefone, só se você informar.
- O segredo da verificação em duas etapas, se você a ativar.

**Idade**

- A data de nascimento que você informa. Com ela calculamos a sua faixa (13–17 ou 18+) e,
  se você deixar, avisamos seus amigos no seu aniversário. Eles veem só dia e mês.

**Mensagens e arquivos**

- Mensagens de canais públicos ficam legíveis no servidor, para quem entra no canal e para a moderação.
- Conversas diretas e grupos são cifrados de ponta a ponta: o servidor guarda o conteúdo,
  mas só os aparelhos de quem participa conseguem ler.
- Quem fala com quem, e quando, fica registrado para a entrega funcionar.

**Rede social**

- Publicações, stories, notas, recados, curtidas, quem você segue e seus amigos.
- Os interesses que você escolhe, para sugerir pessoas e canais.

**Endereço IP**

- O endereço e a hora de cada acesso, como o Marco Civil da Internet exige.

**Identificador do aparelho**

- Quando esse serviço está ligado, um código que reconhece o aparelho. Ele ajuda a encontrar contas
  criadas para escapar de uma punição. Não usamos esse código para publicidade.

**Notificações**

- O endereço que o sistema do celular dá ao app para receber avisos, e as suas preferências.

**Denúncias e moderação**

- O que você denuncia, com as mensagens em volta como contexto, mesmo de conversas cifradas.
  Só essas mensagens são enviadas, e só quando você denuncia.
- Punições, avisos e os pedidos de ajuda que você abre.

**Vorla Family**

- Tempo de uso, pedidos, regras e tentativas bloqueadas de contas ligadas a um responsável.

**Acesso por IRC**

- As senhas de app que você cria e a hora do último uso. Conversas em outras redes de IRC passam
  pelos servidores dessas redes, com as regras delas.

**Agentes de IA nos canais**

- Quando um canal usa um agente, as mensagens que o chamam vão para o fornecedor do modelo.
  O canal mostra quais agentes estão ativos.

## 3. Para que usamos, e com que base

| Para quê | Quais dados | Base legal |
| --- | --- | --- |
| Entregar mensagens, chamadas e publicações | conta, mensagens, rede social | execução do contrato |
| Proteger a sua conta | senha, duas etapas, aparelhos | execução do contrato |
| Respeitar a idade mínima | data de nascimento | obrigação legal e melhor interesse do menor |
| Moderar e atender denúncias | denúncias, punições | legítimo interesse |
| Impedir abusos e contas falsas | IP, identificador do aparelho | legítimo interesse |
| Guardar registros de acesso | IP e hora | obrigação legal |
| Sugerir pessoas e canais | interesses, amigos em comum | consentimento |

Onde a base é o consentimento, você pode voltar atrás nas configurações a qualquer hora.

## 4. Com quem compartilhamos

- Com as pessoas e os canais para quem você escreve ou publica.
- Com outros servidores da rede Matrix, quando um canal tem gente deles.
- Com o serviço de notificações do celular, que recebe o aviso mas não o texto de conversas cifradas.
- Com apps que você autorizou. A lista e o botão para retirar o acesso ficam em **Você**.
- Com autoridades, quando uma ordem válida obriga.

Não vendemos dados e não mostramos anúncios baseados neles.

## 5. Por quanto tempo

| Dado | Prazo |
| --- | --- |
| Conta e perfil | enquanto a conta existir |
| Data de nascimento | enquanto a conta existir |
| Mensagens e arquivos | até serem apagados por você ou pelo canal |
| Publicações | até você apagar |
| Stories e notas | 24 horas à vista dos outros |
| Registros de acesso (IP) | 6 meses |
| Identificador do aparelho | 12 meses depois do último uso |
| Denúncias e punições | 5 anos |
| Atividade do Vorla Family | 90 dias |
| Cópia cifrada de contas excluídas | 6 meses |

## 6. Crianças e adolescentes

- O Vorla não é para menores de 13 anos.
- De 13 a 17 anos, o perfil é só para amigos, e a conta fica ligada a um responsável.
- O responsável vê tempos de uso, pedidos, regras e bloqueios. Ele não vê o texto das mensagens do Vorla,
  as chamadas, os arquivos nem as denúncias.
- Exceção: conversas em outras redes de IRC podem ser lidas pelo responsável por alguns dias. O adolescente
  sabe disso, e cada leitura fica registrada.

## 7. Seus direitos

Você pode ver, corrigir, baixar e apagar os seus dados, saber com quem foram compartilhados e se opor a um uso. No app, **Você** tem a cópia dos dados, a privacidade e o pedido de exclusão. Para o resto, peça ajuda à equipe: respondemos em até 15 dias. Você também pode reclamar à Autoridade Nacional de Proteção de Dados (ANPD).

## 8. Segurança

As conexões são cifradas, as senhas são guardadas em forma irreversível e o acesso da equipe é limitado e registrado. Se um incidente puder prejudicar você, avisamos você e a ANPD.

## 9. Mudanças neste aviso

Quando algo importante mudar, avisamos no app antes de valer. A versão atual fica sempre em **Você › Privacidade e termos**.

<!-- fim do texto do app -->

---

## Para quem revisa

- Idade e aniversário: a data é pedida no primeiro acesso e fica com a API do produto.
- Cifra de ponta a ponta: conversas diretas e grupos; canais públicos ficam abertos.
- Contexto de denúncias: linhas em volta da mensagem, enviadas pelo app de quem denuncia.
- Identificador do aparelho: só quando quem publica o app configura o serviço.
- O que o responsável vê: textos da central da família.
- Registros de acesso por 6 meses: Marco Civil da Internet, art. 15.
- Os demais prazos da seção 5 são de quem opera o serviço e precisam da confirmação dele.
- Encarregado de dados: trocar pelo nome e contato quando houver.
`;
