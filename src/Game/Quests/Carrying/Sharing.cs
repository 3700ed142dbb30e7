using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Save;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// Something that the player hands out to those who wait for it, in his own order. It may not go round: then something of his own
/// is missing for the last, and he may also walk away. Calls: when=given for each, given_own where it was his, and given_none.
/// </summary>
public class Sharing : Gathering
{
    private const float WalksAway = 14f;
    private const double SecondsBetween = 0.25, BeforeOwn = 2.0;

    /// <summary>Nobody is waited for longer, once there is nothing left to give.</summary>
    private const double WaitsForOwn = 25.0;

    /// <summary>Who waits for it.</summary>
    public List<string> queue = [];

    /// <summary>How much there is, and how much each is to get.</summary>
    public int amount = 6;
    public int share = 1;

    /// <summary>Whether it is money: then the player can add what is missing. Of anything else the last piece is his own.</summary>
    public bool isMoney;

    /// <summary>What the key says, with the number in it, and what is shown of the rest.</summary>
    public string give = "BOX_GIVE_PIECE";
    public string giveOwn = "BOX_GIVE_OWN_PIECE";
    public string rest = "BOX_PIECES";

    /// <summary>The flag for whoever has given something of his own.</summary>
    public string ownFlag = "";

    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private MoneyManager _money = null!;
    [Inject] private DialogueNotices _notices = null!;

    private readonly HashSet<string> _served = [];
    private double _looked, _gaveAt, _emptySince = double.NaN;

    /// <summary>What is still there; below 0 before it has begun.</summary>
    [NotAuthored]
    public int Left { get; private set; } = -1;

    public override Transform? Target => queue.Find(who => !_served.Contains(who)) is { } next ? SpotOf(next) : null;

    /// <summary>What is said begins with it.</summary>
    private protected virtual string Kind => "given";

    /// <summary>Looks at what there is to give, before the first has got any.</summary>
    /// <returns>False for whoever keeps it where it is.</returns>
    private protected virtual bool Prepare() => true;

    private protected virtual int DueTo(string who) => share;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Time.Now - _looked < SecondsBetween || _notices.Running != null || !Step.IsOpen || Player == null)
        {
            // Whoever leaves for the menu hasn't walked away from the queue: the game is saved already, and nothing ends after it.
            return;
        }

        _looked = Time.Now;
        if (Left < 0)
        {
            if (!Prepare())
            {
                Finish();
                return;
            }

            Left = amount;
        }

        queue.ForEach(Offer);
        Card?.Show(null, Host.Texts.Get(rest, values: [Left]));
        if (double.IsNaN(_emptySince) && queue.Exists(who => !_served.Contains(who) && MissingFor(who) > 0))
        {
            _emptySince = Time.Now;
        }

        if (queue.TrueForAll(_served.Contains))
        {
            Finish();
        }
        else if (!double.IsNaN(_emptySince) && (!IsPlayerWithin(WalksAway) || Time.Now - _emptySince > (CanGive ? WaitsForOwn : BeforeOwn)))
        {
            Say(queue.Find(who => !_served.Contains(who))!, Kind + "_none");
            Finish();
        }
    }

    /// <summary>Whoever has nothing of his own either isn't sent to somebody who waits in vain.</summary>
    private bool CanGive => !isMoney || queue.Exists(who => !_served.Contains(who) && MissingFor(who) <= _money.Gold);

    /// <summary>What the player would have to add himself.</summary>
    private int MissingFor(string who) => isMoney ? Math.Max(0, DueTo(who) - Left) : Left <= 1 ? 1 : 0;

    private void Offer(string who)
    {
        int missing = MissingFor(who);

        // What is his own nobody gives with the press that was one too many.
        bool isAsked = !_served.Contains(who) && (missing == 0 || ((!isMoney || missing <= _money.Gold) && Time.Now - _gaveAt > BeforeOwn));
        Offer(who, !isAsked ? "" : Host.Texts.Get(missing > 0 ? giveOwn : give, values: [missing > 0 ? missing : DueTo(who)]), () => Give(who), isHandedOver: true);
    }

    private void Give(string who)
    {
        // Two presses in one go are one: nobody is paid twice.
        int missing = MissingFor(who);
        if (_served.Contains(who) || (missing > 0 && isMoney && !_money.SpendCurrency(CurrencyType.Gold, missing)))
        {
            return;
        }

        Left = Math.Max(0, Left - DueTo(who));
        _served.Add(who);
        _gaveAt = Time.Now;
        queue.ForEach(Offer);
        Say(who, Kind + (missing > 0 ? "_own" : ""));
        if (missing > 0 && ownFlag.Length > 0)
        {
            _saves.SetGameFlag(ownFlag, true);
        }
    }
}
