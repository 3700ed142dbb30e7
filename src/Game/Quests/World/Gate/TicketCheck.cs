using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.UI;
using Corvane.Game.UI.Tutorial;

namespace Corvane.Game.Quests.World.Gate;

/// <summary>
/// The queue at the gate, whose tickets don't add up. Each guard is sure of one thing; the player looks at tickets, and shows
/// the one that proves him wrong. Whoever is convinced looks at his boss.
/// </summary>
public sealed class TicketCheck : StepPart
{
    private const float Near = 30f, BeforeGuard = 0.9f, TurnSpeed = 200f;
    private const double SecondsBetween = 0.25;

    /// <summary>Whoever has just answered is left in peace for a moment.</summary>
    private const double Breath = 2.5;

    /// <summary>After so many wrong tickets somebody in the queue waves the right one.</summary>
    private const int Patience = 2, VestRefusals = 2;
    /// <summary>Before who has paid for both feet and stands on one.</summary>
    internal const string PaidFlag = "paid_both_";
    private const string ProofFlag = "ticket_", VestFlag = "held_vest", HoppedFlag = "hopped";

    /// <summary>The queue's own ground, to both sides and along it, and how long the key for hopping is shown there.</summary>
    private const float QueueWidth = 4f, QueueLength = 7f;
    private const double HintSeconds = 7.0;

    /// <summary>Whoever just walks in is whistled at so often, every few metres, until nobody knows what comes next.</summary>
    private const int WalkRemarks = 3;
    private const float WalkBetween = 3f;
    private const float Awkward = 3f;

    /// <summary>Who stands in the queue, from its front on; the last one has bought the player's own number. Then who of them hops.</summary>
    public List<string> queue = [];
    public List<string> hoppers = [];
    public List<string> guards = [];
    public string boss = "";

    /// <summary>Between these two steps feet are counted.</summary>
    public string greeting = "";
    public string firstStep = "";
    public string whistle = "";

    /// <summary>The step that nobody needs any more once somebody else holds the vest.</summary>
    public string skippedStep = "";

    [Inject] private QuestManager _quests = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private DialogueNotices _dialogue = null!;
    [Inject] private IPlayerService _player = null!;
    [Inject] private EnemyAIRegistry _enemies = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private readonly Dictionary<string, TicketSpot> _spots = [];
    private readonly HashSet<string> _seen = [], _heard = [];
    private readonly List<QuestPerson> _people = [];

    /// <summary>Two in one queue don't make the same joke.</summary>
    private readonly HashSet<TalkRow> _said = [];

    /// <summary>What a guard is sure of is noted once he has said it, and he may have to wait for his turn.</summary>
    private double _notedAt;
    private ParkingTicket[] _tickets = [];
    private string _inHand = "";
    private TicketUI? _card;
    private double _looked;
    private int _mistakes, _refusals;
    private bool _isEnding, _wasInAir;
    private int _hops, _walked;
    private double _hintUntil = double.NaN;

    /// <summary>Whose ticket the player holds; nothing before he has looked at one.</summary>
    public string InHand => _inHand;

    public override Transform? Target => (Wanted() is { Length: > 0 } who ? _spots.GetValueOrDefault(who) : null)?.Transform;

    /// <summary>Which ticket somebody in the queue holds.</summary>
    public ParkingTicket TicketOf(string who) => _tickets[queue.IndexOf(who)];

    /// <summary>Who holds what that guard says can't be.</summary>
    public string HolderAgainst(string guard) => queue.Find(who => TicketOf(who).Refutes(guards.IndexOf(guard), hoppers.Contains(who)))!;

    protected override void OnWake() =>
        _tickets = [.. ParkingTicket.Deal([.. queue.SkipLast(1).Select(hoppers.Contains)], Host.Chance), new ParkingTicket(ParkingTicket.Last, 2)];

    protected override void OnFrame()
    {
        base.OnFrame();
        TurnToBoss();
        CountHops();
        if (Time.Now - _looked < SecondsBetween)
        {
            return;
        }

        _looked = Time.Now;
        bool isOpen = !_isEnding && _dialogue.Running == null && Step.IsOpen;
        if (isOpen)
        {
            queue.ForEach(who => Offer(who, () => Look(who), who == _inHand ? "" : "TICKET_LOOK"));
            guards.ForEach(guard => Offer(guard, () => Ask(guard), IsConvinced(guard) ? "" : _inHand.Length > 0 && _heard.Contains(guard) ? "TICKET_SHOW" : "TICKET_ASK"));
            Offer(boss, HoldVest, _inHand.Length > 0 ? "" : "TICKET_VEST");
            if (guards.TrueForAll(IsConvinced))
            {
                End();
            }
        }

        _card ??= World.Find<TicketUI>();
        string sure = Time.Now < _notedAt ? "" : guards.Find(guard => !IsConvinced(guard) && _heard.Contains(guard)) ?? "";
        bool isShown = isOpen && IsNear(Transform);
        _card?.Show(isShown && _inHand.Length > 0 ? TicketOf(_inHand) : null, isShown && sure.Length > 0 ? TicketUI.Quote(_talks, Host.Texts.Language, _talks.LinesOf(Calls, sure + "_sure").First()) : "");
    }

    protected override void OnDestroy()
    {
        _card?.Show(null, "");
        HideHint();
        foreach (TicketSpot spot in _spots.Values)
        {
            if (spot.IsAlive())
            {
                spot.Object.Destroy();
            }
        }
    }

    private bool IsPassed(string step) => Step.Quest?.GetObjective(step) is { isCompleted: true };

    private bool IsConvinced(string guard) => _saves.GetGameFlag(ProofFlag + guard);

    private bool IsNear(Transform place) => _player.PlayerTransform is { } player && Vector3.Distance(player.Position, place.Position) < Near;

    /// <summary>Where to go: to hear what somebody is sure of, then along the queue, then back to him.</summary>
    private string Wanted()
    {
        string guard = guards.Find(guard => !IsConvinced(guard)) ?? "";
        string helpful = guard.Length > 0 && _mistakes >= Patience ? HolderAgainst(guard) : "";
        return !_heard.Contains(guard) || (helpful.Length > 0 && _inHand == helpful) ? guard : helpful.Length > 0 ? helpful : queue.FindLast(who => !_seen.Contains(who)) ?? (_inHand.Length == 0 ? queue[^1] : guard);
    }

    private void Offer(string who, Action asked, string prompt)
    {
        if (!_spots.TryGetValue(who, out TicketSpot? spot))
        {
            if (BodyOf(who) is not { } body)
            {
                return;
            }

            Vector3 before = guards.Contains(who) ? body.Forward * BeforeGuard : Vector3.Zero;
            _spots[who] = spot = Interaction.Interactable.Place<TicketSpot>(Object.Scene!, "Ticket " + who, body.Position + before, body.Yaw, place =>
            {
                place.interactionType = guards.Contains(who) || who == boss ? InteractionType.DIALOGUE : InteractionType.INTERACT;
                place.IsUrgent = who != boss;
                place.Asked = () =>
                {
                    place.OpensAt = Time.Now + Breath;
                    asked();
                };
            });
        }

        spot.Offer(prompt.Length == 0 || Time.Now < spot.OpensAt ? "" : Host.Texts.Get(prompt, values: [_talks.NameOf(who)]));
    }

    private Transform? BodyOf(string who)
    {
        foreach (EnemyAI enemy in _enemies.GetActiveEnemies() ?? [])
        {
            if (enemy.characterData?.characterId == who && enemy.questSourceId == Step.QuestId)
            {
                return enemy.Transform;
            }
        }

        _people.Clear();
        World.FindAll(_people);
        return _people.Find(person => person.Who == who && Vector3.Distance(person.Transform.Position, Transform.Position) < Near)?.Transform;
    }

    private void Look(string who)
    {
        _inHand = who;
        if (!_seen.Add(who))
        {
            return;
        }

        ParkingTicket ticket = TicketOf(who);
        bool hops = hoppers.Contains(who);
        Say(who, ticket.Number > ParkingTicket.Last ? "turned" : ticket.Number == ParkingTicket.Last ? "same" : !hops ? "both" : ticket.Feet > 1 ? "generous" : "one");
    }

    private void Ask(string guard)
    {
        if (_heard.Add(guard) || _inHand.Length == 0)
        {
            _notedAt = Time.Now + 2.0 * CallsUI.SecondsFor(_talks.LinesOf(Calls, guard + "_sure").First().Texts[0].Text);
            Say(guard, guard + "_sure");
        }
        else if (TicketOf(_inHand).Refutes(guards.IndexOf(guard), hoppers.Contains(_inHand)))
        {
            _saves.SetGameFlag(ProofFlag + guard, true);
            _saves.SetGameFlag(PaidFlag + _inHand, TicketOf(_inHand).Feet > 1);
            (_inHand, _mistakes) = ("", 0);
            Say(guard, guard + "_proof");
            Say(boss, "boss_" + guard);
        }
        else
        {
            _mistakes++;
            Say(guard, guard + "_wrong");
        }
    }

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

    private void End()
    {
        _isEnding = true;
        foreach (TicketSpot spot in _spots.Values)
        {
            spot.Offer("");
        }

        Run(Finish());
    }

    private IEnumerator Finish()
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
        if (_player.PlayerManager is not { } player || _dialogue.Running != null || _fights.IsCombatModeEnabled)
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

    private void Say(string who, string when)
    {
        TalkRow[] lines = [.. _talks.LinesOf(Calls, when)];
        TalkRow[] fresh = Array.FindAll(lines, line => !_said.Contains(line));
        if ((fresh.Length > 0 ? fresh : lines) is { Length: > 0 } choice)
        {
            TalkRow line = choice[Host.ShowChance.Whole(0, choice.Length)];
            _said.Add(line);
            _talks.Say(new TalkRow { Who = who, Texts = line.Texts });
        }
    }

    private void TurnToBoss()
    {
        if (!_spots.TryGetValue(boss, out TicketSpot? there))
        {
            return;
        }

        foreach (EnemyAI enemy in _enemies.GetActiveEnemies() ?? [])
        {
            if (enemy is { CombatState: EnemyAI.EnemyCombatState.Normal, characterData.characterId: { } who } && guards.Contains(who) && (_isEnding || IsConvinced(who)))
            {
                enemy.TurnTo(there.Transform.Position - enemy.Transform.Position, TurnSpeed);
            }
        }
    }
}
