using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.UI;

namespace Corvane.Game.Quests.World.Gate;

/// <summary>
/// What was in the cash box, on its way to those who have queued. The player chooses who comes first. It doesn't go round:
/// for whoever comes last something of his own is missing, and he may also walk away.
/// </summary>
public sealed class CashBox : StepPart
{
    private const float Near = 30f, WalksAway = 14f;
    private const double SecondsBetween = 0.25;

    /// <summary>Nobody is waited for longer, once there is nothing left to give.</summary>
    private const double WaitsForOwn = 25.0;
    private const int OneFoot = 15;

    /// <summary>Who has paid into it, and who of them hops for half the price.</summary>
    public List<string> queue = [];
    public List<string> hoppers = [];

    /// <summary>The coins in it, and the pieces that they buy; one of those is the player's own.</summary>
    public int coins = 120;
    public int pieces = 6;

    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private DialogueNotices _dialogue = null!;
    [Inject] private IPlayerService _player = null!;

    private readonly Dictionary<string, TicketSpot> _spots = [];
    private readonly HashSet<string> _served = [];
    private readonly List<QuestPerson> _people = [];
    private TicketUI? _card;
    private double _looked, _emptySince = double.NaN;
    private int _left = -1;

    /// <summary>What is still in it.</summary>
    [NotAuthored]
    public int Left => _left;

    public override Transform? Target => queue.Find(who => !_served.Contains(who)) is { } next ? _spots.GetValueOrDefault(next)?.Transform : null;

    private bool IsFood => _saves.GetGameFlag("box_tempeh");

    private string Kind => IsFood ? "tempeh" : "back";

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Time.Now - _looked < SecondsBetween || _dialogue.Running != null)
        {
            return;
        }

        _looked = Time.Now;
        if (!IsFood && !_saves.GetGameFlag("box_back"))
        {
            // It stays where it is.
            Step.Complete();
            return;
        }

        _left = _left < 0 ? IsFood ? pieces : coins : _left;
        queue.ForEach(Offer);
        _card ??= World.Find<TicketUI>();
        _card?.Show(null, Host.Texts.Get(IsFood ? "BOX_PIECES" : "BOX_COINS", values: [_left]));
        if (double.IsNaN(_emptySince) && queue.Exists(who => !_served.Contains(who) && MissingFor(who) > 0))
        {
            _emptySince = Time.Now;
        }

        bool hasLeft = _player.PlayerTransform is { } player && Vector3.Distance(player.Position, Transform.Position) > WalksAway;
        if (queue.TrueForAll(_served.Contains))
        {
            Step.Complete();
        }
        else if (!double.IsNaN(_emptySince) && (hasLeft || Time.Now - _emptySince > WaitsForOwn))
        {
            Say(queue.Find(who => !_served.Contains(who))!, Kind + "_none");
            Step.Complete();
        }
    }

    protected override void OnDestroy()
    {
        _card?.Show(null, "");
        foreach (TicketSpot spot in _spots.Values)
        {
            if (spot.IsAlive())
            {
                spot.Object.Destroy();
            }
        }
    }

    private int DueTo(string who) => IsFood ? 1 : hoppers.Contains(who) && !_saves.GetGameFlag(TicketCheck.PaidFlag + who) ? OneFoot : 2 * OneFoot;

    /// <summary>What the player would have to add himself. The last piece was meant for him.</summary>
    private int MissingFor(string who) => IsFood ? _left <= 1 ? 1 : 0 : Math.Max(0, DueTo(who) - _left);

    private void Offer(string who)
    {
        if (!_spots.TryGetValue(who, out TicketSpot? spot))
        {
            _people.Clear();
            World.FindAll(_people);
            if (_people.Find(person => person.Who == who && Vector3.Distance(person.Transform.Position, Transform.Position) < Near) is not { } body)
            {
                return;
            }

            _spots[who] = spot = Interactable.Place<TicketSpot>(Object.Scene!, "Share " + who, body.Transform.Position, body.Transform.Yaw, place =>
            {
                place.IsUrgent = true;
                place.Asked = () => Give(who);
            });
        }

        int missing = MissingFor(who);
        bool isAsked = !_served.Contains(who) && (IsFood || missing <= _money.Gold);
        spot.Offer(!isAsked ? "" : Host.Texts.Get(IsFood ? missing > 0 ? "BOX_GIVE_OWN_PIECE" : "BOX_GIVE_PIECE" : missing > 0 ? "BOX_GIVE_OWN" : "BOX_GIVE", values: [missing > 0 ? missing : DueTo(who)]));
    }

    private void Give(string who)
    {
        int missing = MissingFor(who);
        if (missing > 0 && !IsFood && !_money.SpendCurrency(CurrencyType.Gold, missing))
        {
            return;
        }

        _left = Math.Max(0, _left - DueTo(who));
        _served.Add(who);
        Say(who, Kind + (missing > 0 ? "_own" : ""));
        if (missing > 0)
        {
            _saves.SetGameFlag("paid_difference", true);
        }
    }

    private void Say(string who, string when)
    {
        TalkRow[] lines = [.. _talks.LinesOf(Calls, when)];
        if (lines.Length > 0)
        {
            _talks.Say(new TalkRow { Who = who, Texts = lines[_served.Count % lines.Length].Texts });
        }
    }

}
