using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Kit;
using Corvane.Game.Quests.Carrying;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;

namespace Corvane.Game.Quests.Gate;

/// <summary>
/// The queue at the gate, whose tickets don't add up: they are dealt anew each time. Whoever is convinced looks at his boss, and
/// whoever has no head for numbers may hold his vest instead.
/// </summary>
public sealed class TicketCheck : Checking
{
    private const float TurnSpeed = 200f;
    private const int VestRefusals = 2;

    /// <summary>Before who has paid for both feet and stands on one.</summary>
    internal const string PaidFlag = "paid_both_";
    private const string VestFlag = "held_vest", HoppedFlag = "hopped";

    /// <summary>The queue's own ground, to both sides and along it, and how long the key for hopping is shown there.</summary>
    private const float QueueWidth = 4f, QueueLength = 7f;
    private const double HintSeconds = 7.0;

    /// <summary>Whoever just walks in is whistled at so often, every few metres, until nobody knows what comes next.</summary>
    private const int WalkRemarks = 3;
    private const float WalkBetween = 3f;
    private const float Awkward = 3f;

    /// <summary>Who of the queue hops. The last one in it has bought the player's own number.</summary>
    public List<string> hoppers = [];
    public string boss = "";

    /// <summary>Between these two steps feet are counted.</summary>
    public string greeting = "";
    public string firstStep = "";
    public string whistle = "";

    /// <summary>The step that nobody needs any more once somebody else holds the vest.</summary>
    public string skippedStep = "";

    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private ParkingTicket[] _tickets = [];
    private bool _wasInAir;
    private int _refusals, _hops, _walked;
    private double _hintUntil = double.NaN;

    /// <summary>Which ticket somebody in the queue holds.</summary>
    public ParkingTicket TicketOf(string who) => _tickets[queue.IndexOf(who)];

    public override string HolderAgainst(string guard) => queue.Find(who => Refutes(who, guard))!;

    private protected override string LooksAtLast => boss;

    /// <summary>So early in the story a kite over a ticket that proves nothing would be a lie.</summary>
    private protected override int Patience => 0;

    private protected override double Riddle => 40.0;

    private protected override bool Refutes(string holder, string guard) => TicketOf(holder).Refutes(guards.IndexOf(guard), hoppers.Contains(holder));

    /// <summary>Twice along the queue is a search, three times is a walk: for the last guard he has it in his head.</summary>
    private protected override string? Remembered(string guard) =>
        guards.TrueForAll(other => other == guard || IsConvinced(other)) ? queue.Find(who => HasSeen(who) && Refutes(who, guard)) : null;

    private protected override string MomentOf(string holder)
    {
        ParkingTicket ticket = TicketOf(holder);
        return ticket.Number > ParkingTicket.Last ? "turned" : ticket.Number == ParkingTicket.Last ? "same" : !hoppers.Contains(holder) ? "both" : ticket.Feet > 1 ? "generous" : "one";
    }

    /// <summary>What a guard is sure of is read beside the ticket that may prove him wrong.</summary>
    private protected override void ShowCard(string holder, string words) => Card?.Show(holder.Length > 0 ? TicketOf(holder) : null, holder.Length > 0 ? words : "");

    private protected override void OnConvinced(string guard, string holder)
    {
        _saves.SetGameFlag(PaidFlag + holder, TicketOf(holder).Feet > 1);
        Say(boss, "boss_" + guard);
    }

    private protected override void OfferMore() => Offer(boss, InHand.Length > 0 ? "" : PromptOf("TICKET_VEST", boss), HoldVest, isUrgent: false, kind: InteractionType.DIALOGUE, rests: 2.5, isFarFetched: true);

    protected override void OnWake() =>
        _tickets = [.. ParkingTicket.Deal([.. queue.SkipLast(1).Select(hoppers.Contains)], Host.Chance), new ParkingTicket(ParkingTicket.Last, 2)];

    protected override void OnFrame()
    {
        base.OnFrame();
        TurnToBoss();
        CountHops();
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        HideHint();
    }

    private protected override void End()
    {
        Close();
        Run(LookAtBoss());
    }

    private bool IsPassed(string step) => Step.Quest?.GetObjective(step) is { isCompleted: true };

    /// <summary>Whoever has no head for numbers holds the vest himself: then there is nothing left to wait for.</summary>
    private void HoldVest()
    {
        Say(boss, _refusals < VestRefusals ? "vest" : "vest_held");
        if (_refusals++ >= VestRefusals)
        {
            _saves.SetGameFlag(VestFlag, true);
            End();
        }
    }

    private IEnumerator LookAtBoss()
    {
        // Everybody looks at him. Then it can't be helped.
        yield return Wait.Seconds(Awkward);
        Step.Complete();
        if (skippedStep.Length > 0 && _saves.GetGameFlag(VestFlag))
        {
            _quests.SetObjectiveCompleted(Step.QuestId, skippedStep);
        }
    }

    /// <summary>Nobody has to hop. But half the school does, and so may the player.</summary>
    private void CountHops()
    {
        if (Player is not { } player || _notices.Running != null || _fights.IsCombatModeEnabled)
        {
            return;
        }

        Vector3 place = Transform.PointToLocal(player.Transform.Position);
        bool isInAir = !player.Grounded, hasLanded = _wasInAir && !isInAir, isInQueue = MathF.Abs(place.X) < QueueWidth && MathF.Abs(place.Z) < QueueLength;
        _wasInAir = isInAir;
        bool isCounted = IsPassed(greeting) && !IsPassed(firstStep);
        if (_hops == 0 && isInQueue && _walked < WalkRemarks && isCounted && place.Z > -QueueLength * 0.5f + _walked * WalkBetween)
        {
            _audio.PlaySFXAtPosition(whistle, Transform.Position);
            Say($"walk{++_walked}");
        }

        if (isCounted && isInQueue && double.IsNaN(_hintUntil) && !_saves.IsTutorialCompleted(HoppedFlag))
        {
            _hintUntil = Time.Now + HintSeconds;
            World.Find<LessonsUI>()?.Insist("jump");
        }

        if (isInQueue && hasLanded)
        {
            _saves.SetGameFlag(HoppedFlag, true);
            Say($"hop{++_hops}");
        }

        if (Time.Now > _hintUntil || _hops > 0 || !isCounted)
        {
            HideHint();
        }
    }

    private void HideHint()
    {
        if (_hintUntil < double.PositiveInfinity)
        {
            _hintUntil = double.PositiveInfinity;
            _saves.SetTutorialCompleted(HoppedFlag);
            World.Find<LessonsUI>()?.Insist("");
        }
    }

    private void TurnToBoss()
    {
        if (SpotOf(boss) is not { } there)
        {
            return;
        }

        foreach (EnemyAI enemy in _enemies.GetActiveEnemies())
        {
            if (enemy is { CombatState: EnemyAI.EnemyCombatState.Normal, characterData.characterId: { } who } && guards.Contains(who) && (IsEnding || IsConvinced(who)))
            {
                enemy.TurnTo(there.Position - enemy.Transform.Position, TurnSpeed);
            }
        }
    }
}
