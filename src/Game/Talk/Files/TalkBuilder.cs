/*
 * Builds a dialogue graph out of a TalkScript's rows, in one pass from top to bottom. Its main
 * idea is the open way: a node and the number of an exit that has no target yet. Join ties the
 * waiting ways to a new node and leaves that node's exit 0 open in their place. AddChoice splits
 * the flow into one list of ways per answer, until a row for everybody lets Gather bring them
 * together. _first and _open outlive AddRows, so each talk needs a builder of its own.
 */
using Corvane.Engine;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Talk.Files;

/// <summary>Turns the lines of a talk into the steps of a tree.</summary>
internal sealed class TalkBuilder(Host host, DialogueTree tree)
{
    /// <summary>Ways that still lead nowhere: the next step for all of them is theirs. The answers' own ways wait by number.</summary>
    private readonly List<(DialogueNode From, int Way)> _open = [];
    /// <summary>
    /// By answer number, as in a row's Only; silence stands under TalkRow.Silence. AddChoice fills
    /// it and Gather empties it.
    /// </summary>
    private readonly Dictionary<int, List<(DialogueNode From, int Way)>> _answers = [];
    private DialogueNode? _first;

    /// <param name="then">What follows behind the last line.</param>
    /// <returns>The first step.</returns>
    public DialogueNode? AddRows(TalkScript talk, DialogueNode? then = null)
    {
        for (int i = 0; i < talk.Rows.Count; i++)
        {
            TalkRow row = talk.Rows[i];
            switch (row.Kind)
            {
                case TalkRowKind.Ask:
                    i = AddChoice(talk, i);
                    break;
                case TalkRowKind.If:
                    // The way past it joins again behind the next line.
                    var question = new ConditionNode { condition = Make<ConditionTask>(row) };
                    Join(question, row.Only);
                    // The next row is used up here and goes by the Only of the if, not its own.
                    // With if, A, B: exit 0 of the question leads to A, while its exit 1 and A's
                    // own exit both lead to B.
                    if (i + 1 < talk.Rows.Count && StepOf(talk.Rows[++i]) is { } asked)
                    {
                        Join(asked, row.Only);
                        // Added after Join, which empties the list; before it, exit 1 would lead
                        // into the asked step as well.
                        WaysOf(row.Only).Add((question, 1));
                    }

                    break;
                default:
                    if (row.When.Length > 0)
                    {
                        // Works like an if for this one row: exit 0 shows it, exit 1 skips it. The
                        // reader sets When only on say and see rows, for which StepOf always gives
                        // a step.
                        var when = new ConditionNode { condition = new WhenCondition(row.When) };
                        Join(when, row.Only);
                        Join(StepOf(row)!, row.Only);
                        WaysOf(row.Only).Add((when, 1));
                    }
                    else if (StepOf(row) is { } step)
                    {
                        Join(step, row.Only);
                    }

                    break;
            }
        }

        // Answers that no shared row followed still wait by number, so they must be gathered
        // before the ends are tied to what comes behind.
        Gather();
        Connect(_open, then);
        // A talk without steps hands on to then directly.
        return _first ?? then;
    }

    /// <summary>
    /// Makes one node of the ask at this index and the answers below it. Returns the index of the
    /// last row used, because the loop in AddRows adds one itself.
    /// </summary>
    private int AddChoice(TalkScript talk, int at)
    {
        TalkRow ask = talk.Rows[at];
        var choice = new MultipleChoiceNode { availableTime = ask.Seconds, Line = ask, actor = LastSpeaker(talk, at), hasSilence = ask.Seconds > 0f };
        Join(choice, 0);
        // Runs beside choice.choices, index by index; null stands for an answer without effects.
        var effects = new List<ActionNode?>();
        ConditionTask? condition = null;
        for (at++; at < talk.Rows.Count && talk.Rows[at].Kind is TalkRowKind.Answer or TalkRowKind.If; at++)
        {
            TalkRow row = talk.Rows[at];
            if (row.Kind == TalkRowKind.If)
            {
                // An if among the answers holds for the next answer alone: it is kept, put into
                // that choice and then forgotten.
                condition = Make<ConditionTask>(row);
                continue;
            }

            choice.choices.Add(new MultipleChoiceNode.Choice { statement = new Statement { text = row.Texts[0].Text, Spoken = tree.Told(row.Texts) }, condition = condition });
            condition = null;
            effects.Add(row.Effects.Count == 0 ? null : tree.Add(new ActionNode { tasks = [new AnswerEffects(row.Effects)] }));
        }

        // Join has just left exit 0 open for whatever comes next, but here the exits belong to the
        // answers. Given two answers, the first with effects: exit 0 leads to the effect node,
        // answer 1 waits at that node's exit 0, and answer 2 at the choice's exit 1.
        _open.Clear();
        for (int i = 0; i < effects.Count; i++)
        {
            List<(DialogueNode, int)> way = _answers[i + 1] = [];
            if (effects[i] is { } effect)
            {
                SetNext(choice, i, effect);
                way.Add((effect, 0));
            }
            else
            {
                way.Add((choice, i));
            }
        }

        if (choice.hasSilence)
        {
            // Silence takes the exit behind the last answer: with three answers, 0 to 2 are theirs
            // and 3 is this one.
            _answers[TalkRow.Silence] = [(choice, effects.Count)];
        }

        return at - 1;
    }

    private DialogueNode? StepOf(TalkRow row)
    {
        if (row.Kind != TalkRowKind.Do)
        {
            return new StatementNode
            {
                actor = row.Kind == TalkRowKind.Say ? row.Who : DialogueTree.Nobody, Line = row, statement = new Statement { text = row.Texts.Length > 0 ? row.Texts[0].Text : "", Spoken = tree.Told(row.Texts) },
            };
        }

        // A do may name a whole node or just a task. The node is tried first and its failure isn't
        // told; Make logs when neither fits.
        if (host.Assets.Classes.Find(row.Call, typeof(DialogueNode), out _) is { } step)
        {
            var node = (DialogueNode)Activator.CreateInstance(step)!;
            node.Record = row.Values;
            return node;
        }

        return Make<ActionTask>(row) is { } task ? new ActionNode { tasks = [task] } : null;
    }

    /// <summary>
    /// Null when the class isn't found; the callers then leave the step out or the condition empty.
    /// </summary>
    private T? Make<T>(TalkRow row) where T : DialogueTask
    {
        if (host.Assets.Classes.Find(row.Call, typeof(T), out string? problem) is not { } type)
        {
            host.Log.Error($"[TalkBuilder] {problem}");
            return null;
        }

        var task = (T)Activator.CreateInstance(type)!;
        task.Record = row.Values;
        return task;
    }

    /// <summary>Whoever spoke last waits for the answer.</summary>
    private static string LastSpeaker(TalkScript talk, int at)
    {
        // Goes upwards over rows of other kinds; if nobody has spoken above, the name is empty.
        while (--at >= 0)
        {
            if (talk.Rows[at] is { Kind: TalkRowKind.Say } row)
            {
                return row.Who;
            }
        }

        return "";
    }

    /// <summary>Lets a step follow: on one answer's way, or where all ways meet again.</summary>
    private void Join(DialogueNode step, int only)
    {
        if (step.Tree == null)
        {
            tree.Add(step);
        }

        // A row for everybody must gather first, or the ends of the answers would stay untied.
        if (only == 0)
        {
            Gather();
        }

        List<(DialogueNode From, int Way)> ways = WaysOf(only);
        Connect(ways, step);
        ways.Clear();
        ways.Add((step, 0));
        _first ??= step;
    }

    /// <summary>
    /// A number that AddChoice hasn't opened since the last Gather throws.
    /// </summary>
    private List<(DialogueNode From, int Way)> WaysOf(int only) => only == 0 ? _open : _answers[only];

    private void Gather()
    {
        foreach (List<(DialogueNode, int)> way in _answers.Values)
        {
            _open.AddRange(way);
        }

        _answers.Clear();
    }

    private static void Connect(List<(DialogueNode From, int Way)> ways, DialogueNode? to)
    {
        foreach ((DialogueNode from, int way) in ways)
        {
            SetNext(from, way, to);
        }
    }

    private static void SetNext(DialogueNode from, int way, DialogueNode? to)
    {
        // Exits may be tied in any order: way 2 on an empty list makes null, null, target.
        while (from.Next.Count <= way)
        {
            from.Next.Add(null);
        }

        from.Next[way] = to;
    }
}
