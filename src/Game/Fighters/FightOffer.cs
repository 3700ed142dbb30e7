using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Quests;
using Corvane.Game.Talk;

namespace Corvane.Game.Fighters;

/// <summary>Stands around somebody who is always up for a round: whoever comes near may begin one, and is asked before.</summary>
public sealed class FightOffer : Interactable
{
    private const string FirstQuest = "M01", Words = "guntur_round";

    /// <summary>So long he looks at whoever speaks to him, and so quickly he turns round, in degrees a second.</summary>
    private const double Listens = 4.0;
    private const float Turns = 300f;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private QuestManager _quests = null!;

    private double _listensUntil;

    /// <summary>Everybody else is talked to first.</summary>
    internal override bool ComesLast => true;

    internal override bool IsPastime => true;

    internal override bool WantsLook => true;

    /// <summary>Whoever has just got off the bus isn't asked to fight: the first quest has other things in mind. He only hears what the man waits for.</summary>
    private bool OnlyTalks => _quests.IsQuestActive(FirstQuest);

    internal override bool Reply()
    {
        _listensUntil = Time.Now + Listens;
        return Host.Services.Resolve<Talks>()?.Say(Words, "waits") == true;
    }

    protected override void OnFrame()
    {
        interactionType = OnlyTalks ? InteractionType.DIALOGUE : InteractionType.COMBAT;
        base.OnFrame();
        if (Time.Now < _listensUntil && Player is { } player && Transform.Parent is { } body)
        {
            body.Rotation = Maths.Turn(Maths.MoveTowardAngle(body.Yaw, Maths.Yaw(player.Transform.Position - body.Position), Turns * Time.FrameTime));
        }
    }

    protected override bool Act()
    {
        if (OnlyTalks)
        {
            return Reply();
        }

        if (World.Find<CombatModeManager>() is not { } fights)
        {
            return false;
        }

        _uiRegistry.ShowConfirmation(Host.Texts.Get("FIGHT_OFFER", values: [objName]), fights.EnterCombat, null);
        return true;
    }
}
