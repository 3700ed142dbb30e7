/*
 * Looks over a finished TalkScript as a whole and tells what it finds as ContentProblems with
 * their place. Check goes through the rows once and remembers the last ask with the numbers of its
 * answers, against which it tests the rows that belong to one answer. CheckAnswers looks at an ask
 * together with the rows up to the next one, and CheckCall tries out a do or if on an object that
 * is thrown away.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Talk.Files;

/// <summary>Finds what no single line of a talk shows: people who speak without being there, answers that lead nowhere, calls that nobody answers.</summary>
internal sealed class TalkCheck(Host host, TalkLibrary library)
{
    public void Check(TalkScript talk)
    {
        // A _ in the people line is a null here, so a line with nothing else counts as nobody.
        if (talk.Kind != TalkKind.Calls && !talk.People.Exists(mark => mark != null))
        {
            host.Assets.Tell(new ContentProblem(talk.File, talk.Line, $"nobody is there in '{talk.Id}': a line with 'people' is missing"));
        }

        if (talk.Set is { } set && !host.Assets.Has<Template>(set.Template))
        {
            host.Assets.Tell(new ContentProblem(talk.File, talk.Line, $"there is no template '{set.Template}' to play '{talk.Id}' in"));
        }

        if (talk.Afar is { } afar && !host.Assets.Has<Template>(afar.Template))
        {
            host.Assets.Tell(new ContentProblem(talk.File, talk.Line, $"there is no template '{afar.Template}' to be seen in '{talk.Id}'"));
        }

        // The last ask so far, null before the first; answers holds the numbers that may follow
        // it.
        int? ask = null;
        HashSet<int> answers = [];
        for (int i = 0; i < talk.Rows.Count; i++)
        {
            TalkRow row = talk.Rows[i];
            switch (row.Kind)
            {
                case TalkRowKind.Ask:
                    ask = i;
                    // The answers are the unbroken run of answer and if rows behind the ask, the
                    // same run that TalkBuilder.AddChoice takes.
                    answers = [.. talk.Rows.Skip(i + 1).TakeWhile(next => next.Kind is TalkRowKind.Answer or TalkRowKind.If).Where(next => next.Kind == TalkRowKind.Answer).Select(next => next.Only)];
                    CheckAnswers(talk, i, answers);
                    break;
                case TalkRowKind.Do or TalkRowKind.If:
                    CheckCall(talk, row);
                    break;
            }

            // Rows for everybody have Only 0 and pass. Silence needs an ask with seconds, for
            // without them the builder opens no way for it.
            if (row.Only != 0 && row.Kind != TalkRowKind.Answer && !(row.Only == TalkRow.Silence ? ask != null && talk.Rows[ask.Value].Seconds > 0f : answers.Contains(row.Only)))
            {
                Tell(talk, row, row.Only == TalkRow.Silence ? "nobody can stay silent here: 'ask' needs its seconds" : $"there is no answer >{row.Only} that leads here");
            }
        }
    }

    private void CheckAnswers(TalkScript talk, int ask, HashSet<int> answers)
    {
        TalkRow question = talk.Rows[ask];
        if (answers.Count == 0)
        {
            Tell(talk, question, "nothing can be answered here");
            return;
        }

        List<TalkRow> rest = [.. talk.Rows.Skip(ask + 1).TakeWhile(row => row.Kind != TalkRowKind.Ask)];
        // The answers meet again if some row is for everybody, or if another ask follows: with 10
        // rows and the ask at index 3, 6 lie behind it, and fewer in rest mean that an ask cut
        // them off.
        bool meetAgain = rest.Exists(row => row is { Only: 0, Kind: not TalkRowKind.If }) || rest.Count < talk.Rows.Count - ask - 1;
        int most = answers.Max();
        // Numbers must run from 1 without gaps, because the builder counts answers by their place.
        // With >1 and >3, >2 is told.
        for (int i = 1; i <= most; i++)
        {
            if (!answers.Contains(i))
            {
                Tell(talk, question, $"answer >{i} is missing");
            }
            else if (!meetAgain && !rest.Exists(row => row.Only == i && row.Kind != TalkRowKind.Answer) && rest.Exists(row => row.Only > 0 && row.Kind != TalkRowKind.Answer))
            {
                // Told only when another answer does get its reply; if none has one, the talk may
                // simply end with the answers.
                Tell(talk, question, $"nobody replies to answer >{i}");
            }
        }

        if (question.Seconds > 0f && !rest.Exists(row => row.Only == TalkRow.Silence))
        {
            Tell(talk, question, "a line that begins with - must say what follows when nobody answers in time");
        }
    }

    private void CheckCall(TalkScript talk, TalkRow row)
    {
        Type fits = row.Kind == TalkRowKind.If ? typeof(ConditionTask) : typeof(ActionTask);
        Type? found = host.Assets.Classes.Find(row.Call, fits, out string? problem);
        if (row.Kind == TalkRowKind.Do)
        {
            // A do may also be a node. The problem of the first search is kept, so that is the one
            // told if both fail.
            found ??= host.Assets.Classes.Find(row.Call, typeof(DialogueNode), out _);
        }

        if (found == null)
        {
            Tell(talk, row, problem!);
            return;
        }

        // The lambda answers in place of a real lookup, with null or the type's default. Names
        // that begin with $ and scene objects count as known, but a person of the library must
        // also be in the talk's team.
        host.Assets.Fill(Activator.CreateInstance(found)!, row.Values!, (Type type, string name, out object? meant) =>
        {
            meant = type.IsValueType ? Activator.CreateInstance(type) : null;
            if (type == typeof(SceneObject) && library.People.ContainsKey(name) && !TalkTeam.Of(talk).Contains(name))
            {
                Tell(talk, row, $"'{name}' isn't there");
            }

            return name.StartsWith('$') || type == typeof(SceneObject);
        }, isAhead: true);
    }

    private void Tell(TalkScript talk, TalkRow row, string text) => host.Assets.Tell(new ContentProblem(talk.File, row.Line, text));
}
