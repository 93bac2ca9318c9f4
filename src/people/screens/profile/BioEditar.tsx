/*
 * Edits the user's text about themselves, their link and their social profiles. `useOwn` supplies
 * the loading and saving of the record, `RecordEditor` holds the draft, and `Fields` draws it and
 * reports each change through `edit`. On saving, the draft is checked first and only then handed
 * on, together with the record as it was before.
 */
import type { AppContext } from '../../../app/context';
import { accepted } from '../../../base/checked';
import { letters, tooLong, units } from '../../../base/strings';
import { Field } from '../../../ui/form/controls';
import { Note } from '../../../ui/form/rows';
import { Labelled } from '../../../ui/Labelled';
import { BIO_HINT, BIO_MAX, checkBio, type ProfileBio, SOCIAL_LABEL, SOCIAL_NETS } from '../../profile';
import { BIO, useOwn } from '../../services/useProfile';
import { type Editing, RecordEditor } from './RecordEditor';

/** What the user tells about themselves, their link and their profiles elsewhere. */
export default function BioEditar({ app }: { app: AppContext }) {
  const { load, save } = useOwn(BIO, app);
  return (
    <RecordEditor
      title="Editar perfil"
      onBack={app.nav.back}
      load={load}
      save={(bio, before) => {
        // The length is judged here only if the text was edited, so a user who changes just the
        // link is not stopped at this point by a text they left alone.
        const excess = bio.vorla !== before.vorla && tooLong(bio.vorla, BIO_MAX, units);
        // Throwing ends the save before anything is sent.
        if (excess) throw new Error(excess);
        return save(accepted(checkBio(bio)), before);
      }}
      button={{ label: 'Salvar perfil' }}
    >
      {(editing) => <Fields {...editing} />}
    </RecordEditor>
  );
}

/**
 * Controlled fields over the draft: each change passes just the part it touches to `edit`.
 */
function Fields({ draft: { vorla, link, social }, edit }: Editing<ProfileBio>) {
  // Feeds the counter under the text. Beyond `BIO_HINT` the counter also warns that lists show
  // only the first lines, which does not prevent saving.
  const length = letters(vorla);
  // `social` is one nested object, so a change to one network spreads the others back in; without
  // that they would be lost. A network that has no entry yet is shown as an empty field.
  return (
    <>
      <Labelled label="Sobre você">
        <Field
          multiline
          label="Sobre você"
          placeholder="Uma frase sobre você"
          autoCapitalize="sentences"
          excess={tooLong(vorla, BIO_MAX, units)}
          value={vorla}
          onChangeText={(typed) => edit({ vorla: typed })}
        />
        <Note>{`${length}/${BIO_MAX}${length > BIO_HINT ? ' · só as primeiras linhas aparecem em listas' : ''}`}</Note>
      </Labelled>
      <Labelled label="Link">
        <Field
          label="Link do perfil"
          placeholder="https://seusite.com.br"
          autoCorrect={false}
          inputMode="url"
          value={link}
          onChangeText={(typed) => edit({ link: typed })}
        />
      </Labelled>
      <Labelled label="Redes sociais">
        {SOCIAL_NETS.map((net) => (
          <Field
            key={net}
            label={SOCIAL_LABEL[net]}
            placeholder={`${SOCIAL_LABEL[net]}: @usuario ou link`}
            autoCorrect={false}
            value={social[net] ?? ''}
            onChangeText={(typed) => edit({ social: { ...social, [net]: typed } })}
          />
        ))}
      </Labelled>
    </>
  );
}
