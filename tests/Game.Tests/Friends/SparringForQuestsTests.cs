/*
 * Plays a daily quest whose step is a sparring match with a person standing in the street. The
 * test adds joko to the quest D06, walks up to him, and fights twice through Fight: a lost match
 * must leave the quest open, a won one must complete it. Fight goes through the talk before the
 * match, the match and the talk after it, so that the next one can begin.
 */
using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Play;

namespace Corvane.Game.Tests.Friends;

public sealed class SparringForQuestsTests : IDisposable
{
    private readonly OpenGame _game = new();

    private PlayerStats Player => _game.Host.World.Find<PlayerStats>()!;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Somebody_of_a_quest_fights_until_he_is_beaten_and_that_does_the_step()
    {
        _game.InTheStreet();
        QuestManager quests = Get<QuestManager>();
        QuestSO quest = _game.Host.Assets.Get<QuestSO>("D06")!;
        // The spawn has to be in the quest before FromDefinition makes the running quest of it.
        // tiedToObjectiveId links the person to the step that the match is to fulfil.
        quest.additionalSpawns.Add(new AdditionalQuestSpawn
        {
            questObject = new AssetKey<Template>("quests/world/person"), near = "CLOTHING_SHOP_OUTSIDE", person = "joko", talk = "joko_spar_yes", spars = true, tiedToObjectiveId = "sparring",
        });
        RuntimeQuest today = RuntimeQuest.FromDefinition(quest, _game.Host.Texts);
        today.status = QuestStatus.Active;
        quests.RegisterDailyQuest(today);
        Assert.True(quests.IsQuestActive("D06"));
        Get<IPlayerService>().PlayerManager!.Teleport(Get<QuestPlaces>().Find("CLOTHING_SHOP_OUTSIDE", default)!.Value.Position - Vector3.UnitZ, Quaternion.Identity);
        // The pattern also fails while there is no person yet, so the wait covers both his
        // appearing and the player's coming within reach.
        _game.Until(() => _game.Host.World.Find<QuestPerson>() is { Who: "joko", IsPlayerInRange: true });

        // Lost first on purpose: a step that any end of a match fulfils would already be done at
        // the check below.
        Fight(() => Player.TakeDamage(1000, true));
        Assert.True(quests.IsQuestActive("D06"));
        _game.Until(() => _game.IsPlayable && _game.Host.World.Find<QuestPerson>() is { IsPlayerInRange: true });

        // Others may stand in the street by then.
        Fight(() => Get<EnemyAIManager>().GetActiveEnemies().First(static enemy => enemy.CanPerformCombatActions()).TakeDamage(new HitData { DamageAmount = 1e5f, Attacker = Player.Transform, OverrideHitSound = "", OverrideHitVFX = "" }));
        Assert.True(quests.IsQuestCompleted("D06"));
        Assert.Empty(_game.Errors);
    }

    /// <summary>Asks for a match, ends it, and hears what there is to say.</summary>
    private void Fight(Action end)
    {
        // Each wait is needed before the next step: half a second until the first talk runs, then
        // the countdown until the match is active. Only then may end strike. The closing talk must
        // be stopped too, or the player stays in it and can't ask again.
        SparringController sparring = Get<SparringController>();
        Assert.True(_game.Host.World.Find<QuestPerson>()!.Interact(null));
        _game.Seconds(0.5);
        Get<DialogueNotices>().Running!.Controller!.Stop(true);
        _game.Until(() => sparring.State == SparringState.Active);
        _game.Seconds(0.2);
        end();
        _game.Until(() => Get<DialogueNotices>().Running != null);
        Get<DialogueNotices>().Running!.Controller!.Stop(true);
        _game.Seconds(0.5);
    }

    private T Get<T>() where T : class => _game.Host.Services.Resolve<T>()!;
}
