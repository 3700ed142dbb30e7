using Corvane.Engine;

namespace Corvane.Game.Talk.Trees;

/// <summary>Something a talk asks of the game. What can't be asked doesn't hold.</summary>
public abstract class ConditionTask : DialogueTask
{
    internal bool Ask(Component runner, DialogueTree tree) => Prepare(runner, tree) && Check();

    protected abstract bool Check();
}
