using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Fighters.Allies;

namespace Corvane.Game.Quests.World;

/// <summary>Somebody who comes along from one step of a quest to its end, or until it waits for another day. The quest says who.</summary>
public sealed class QuestAlly : StepPart
{
    public override bool MayLeave => Step.IsResting;

    public override void Bind(QuestStep step)
    {
        base.Bind(step);
        if (Get<AllyAI>() is { } ally)
        {
            ally.characterData = Host.Assets.Get<CharacterBaseStats>(step.Spawn.person);
        }
    }
}
