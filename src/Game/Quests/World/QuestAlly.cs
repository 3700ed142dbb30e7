using Corvane.Engine;
using Corvane.Game.Characters;
using Corvane.Game.Fighters.Allies;

namespace Corvane.Game.Quests.World;

/// <summary>Somebody who comes along from one step of a quest to its end. The quest says who.</summary>
public sealed class QuestAlly : Component, IQuestThing
{
    [Inject] private QuestRegistry _quests = null!;

    private string _questId = "";

    public bool MayLeave => !_quests.IsQuestActive(_questId);

    public void Bind(string questId, AdditionalQuestSpawn spawn)
    {
        _questId = questId;
        if (Get<AllyAI>() is { } ally)
        {
            ally.characterData = Host.Assets.Get<CharacterBaseStats>(spawn.person);
        }
    }
}
