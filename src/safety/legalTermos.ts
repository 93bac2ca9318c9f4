/** The terms of use bundled with the app. */
export const LEGAL_TERMOS_MD = `# Termos de Uso do Vorla

Estes termos são o acordo entre você e quem opera o Vorla. Ao criar uma conta, você concorda com eles e com o [Aviso de Privacidade](privacidade), que explica o que fazemos com os seus dados.

## 1. O serviço

O Vorla é um app de conversa e rede social: canais públicos, grupos, conversas diretas, chamadas de voz e vídeo, lives e publicações. Usar o app é de graça. Algumas partes dependem de outras redes ou de apps feitos por terceiros, que têm as próprias regras.

## 2. Quem pode usar

- O Vorla é para quem tem **13 anos ou mais**. Contas de pessoas mais novas não entram em canais nem conversam.
- De 13 a 17 anos, a conta fica ligada a um responsável, e canais com idade mínima maior ficam fechados.
- A data de nascimento que você informa precisa ser verdadeira.

## 3. Sua conta

- O apelido é único na rede. Não use o nome de outra pessoa para se passar por ela.
- Guarde a sua senha e os códigos de recuperação. O que for feito com a sua conta conta como feito por você, até você avisar que perdeu o acesso.
- A verificação em duas etapas é opcional, e nós a recomendamos.

## 4. O que não pode

- Ameaçar, perseguir, humilhar ou discriminar alguém.
- Sexualizar crianças e adolescentes, em qualquer forma. Esses casos vão para as autoridades.
- Divulgar dados ou imagens íntimas de outra pessoa sem permissão.
- Aplicar golpes, enviar spam ou espalhar programas maliciosos.
- Vender ou promover o que a lei proíbe.
- Tentar burlar a segurança, os limites do serviço ou uma punição.

## 5. Canais e moderação

Cada canal tem fundadores e operadores, que escolhem as regras do lugar e podem silenciar, remover ou banir pessoas dali. A equipe do Vorla cuida da rede inteira: recebe denúncias, pode limitar ou suspender contas e avisa você no app, com o motivo. Se você não concordar, pode recorrer em **Você › Pedir ajuda à equipe**.

## 5-A. Segurança e identificação do aparelho

Para encontrar contas criadas para escapar de uma punição, podemos guardar um identificador do aparelho e os endereços IP usados. Só a equipe de segurança consulta esses dados, e cada consulta fica registrada.

## 6. O seu conteúdo

O que você escreve, grava ou publica continua seu. Você nos dá só a permissão de guardar, copiar e entregar esse conteúdo às pessoas para quem você o mandou, enquanto ele estiver no serviço. Publique apenas o que você tem direito de publicar.

## 7. Apps, bots e agentes

Canais podem ter apps, bots e agentes de inteligência artificial. Eles são identificados como tais, recebem apenas as permissões que o canal deu e podem errar: confira o que for importante. Quem cria um app responde pelo que ele faz.

## 8. Disponibilidade

Trabalhamos para o serviço ficar no ar e seguro, mas ele pode parar para manutenção ou por falhas. Funções podem mudar ou acabar. Nada aqui tira os direitos que a lei de defesa do consumidor garante a você.

## 9. Encerrar a conta

Você pode pedir a exclusão da conta a qualquer hora em **Você › Excluir minha conta**. A equipe responde em até 15 dias e, se o pedido for aceito, a exclusão acontece 7 dias depois; até lá, você pode desistir. Antes de apagar, guardamos uma cópia cifrada por 6 meses, que só a gestão abre e só para atender ordem de autoridade. Podemos encerrar contas que violem estes termos.

## 10. Mudanças nestes termos

Quando mudarmos algo importante, avisamos no app antes de a mudança valer. Se você não concordar, pode encerrar a conta.

## 11. Lei e foro

Valem as leis do Brasil. Você pode levar qualquer questão à justiça da cidade onde mora.

## 12. Contato

Fale com a gente em **Você › Pedir ajuda à equipe**. A equipe responde no próprio pedido.

<!-- fim do texto do app -->

---

## Para quem revisa

- Idade mínima e faixas: regras de idade do app.
- Prazos do pedido de exclusão: textos da tela "Excluir minha conta".
- Cópia cifrada por 6 meses: prazo a confirmar por quem opera o serviço.
- Recurso contra punições: avisos e pedidos de ajuda do app.
- Foro na cidade de quem usa: Código de Defesa do Consumidor, art. 101, I.
`;
