using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Save;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// Several people who have something to show, and others who are sure that there is no such thing. The player looks at what each
/// has, and shows whoever is sure what proves him wrong. Calls: when=HOLDER for what somebody shows, DOUBTER_sure, DOUBTER_wrong
/// and DOUBTER_proof.
/// </summary>
public class Checking : Gathering
{
    private const float BeforeDoubter = 0.5f;
    private const double SecondsBetween = 0.25;

    /// <summary>Whoever has just answered is left in peace for a moment.</summary>
    private const double Breath = 2.5;

    /// <summary>Who has something to show, who is sure, and what convinces him: the holder for each of them, in the same order.</summary>
    public List<string> queue = [];
    public List<string> guards = [];
    public List<string> proofs = [];

    /// <summary>What the key says.</summary>
    public string look = "TICKET_LOOK";
    public string ask = "TICKET_ASK";
    public string show = "TICKET_SHOW";

    /// <summary>Before the id of whoever is convinced, the flag for it.</summary>
    public string proofFlag = "ticket_";

    /// <summary>What is to be done while nobody's has been looked at.</summary>
    public string begins = "";

    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private DialogueNotices _notices = null!;

    private readonly HashSet<string> _seen = [], _heard = [];

    /// <summary>What somebody is sure of is noted once he has said it, and he may have to wait for his turn.</summary>
    private double _notedAt, _looked, _riddleUntil;
    private int _mistakes;

    /// <summary>Whose proof the player holds; nothing before he has looked at one.</summary>
    public string InHand { get; private set; } = "";

    /// <summary>Whose proof it takes is for the player to find, but not where to look: the kite hangs over the queue until he has begun.</summary>
    public override Transform? Target => IsAtLoss ? Transform : SpotOf(guards.TrueForAll(IsConvinced) ? LooksAtLast : Wanted());

    /// <summary>To whom the kite leads once everybody is convinced.</summary>
    private protected virtual string LooksAtLast => guards[^1];

    /// <summary>After so many wrong proofs the kite leads to the right one.</summary>
    private protected virtual int Patience => 2;

    /// <summary>For so long after somebody has said what he is sure of, no kite tells who proves him wrong.</summary>
    private protected virtual double Riddle => 0.0;

    public override string Task => IsAtLoss ? begins : "";

    private bool IsRiddle => Time.Now < _riddleUntil;

    private bool IsAtLoss => IsRiddle && InHand.Length == 0;

    public override bool IsInHand => IsRiddle && InHand.Length > 0 && IsNear && !guards.Exists(HasProofAgainst);

    private protected bool IsEnding { get; private set; }

    /// <summary>Who holds what that one is sure there isn't.</summary>
    public virtual string HolderAgainst(string guard) => proofs[guards.IndexOf(guard)];

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Time.Now - _looked < SecondsBetween)
        {
            return;
        }

        _looked = Time.Now;
        bool isOpen = !IsEnding && _notices.Running == null && Step.IsOpen;
        if (isOpen)
        {
            queue.ForEach(who => Offer(who, who == InHand ? "" : PromptOf(look, who), () => Look(who), rests: Breath));
            guards.ForEach(guard => Offer(guard, IsConvinced(guard) ? "" : PromptOf(InHand.Length > 0 && _heard.Contains(guard) ? show : ask, guard), () => Ask(guard), BeforeDoubter, kind: InteractionType.DIALOGUE, rests: Breath));
            OfferMore();
            LookFor(IsRiddle ? null : Wanted());
            if (guards.TrueForAll(IsConvinced))
            {
                End();
            }
        }

        string sure = Time.Now < _notedAt ? "" : guards.Find(IsSure) ?? "";
        bool isShown = isOpen && IsNear;
        ShowCard(isShown ? InHand : "", isShown && sure.Length > 0 ? TicketUI.Quote(_talks, Host.Texts.Language, _talks.LinesOf(Calls, sure + "_sure").First()) : "");
    }

    private protected string PromptOf(string key, string who) => Host.Texts.Get(key, values: [_talks.NameOf(who)]);

    /// <summary>Whoever else is asked meanwhile.</summary>
    private protected virtual void OfferMore() { }

    private protected virtual void ShowCard(string holder, string words) => Card?.Show(null, words);

    /// <summary>What is said when the player looks at somebody's for the first time.</summary>
    private protected virtual string MomentOf(string holder) => holder;

    private protected virtual bool Refutes(string holder, string guard) => holder == HolderAgainst(guard);

    private protected virtual void OnConvinced(string guard, string holder) { }

    /// <summary>What the player has seen already of what convinces somebody, where he needn't go and look at it again.</summary>
    private protected virtual string? Remembered(string guard) => null;

    /// <summary>Everybody is convinced, or there is nothing left to be sure of.</summary>
    private protected virtual void End()
    {
        Close();
        Finish();
    }

    private protected void Close()
    {
        IsEnding = true;
        Dismiss();
    }

    private protected bool HasSeen(string holder) => _seen.Contains(holder);

    private protected bool IsConvinced(string guard) => _saves.GetGameFlag(proofFlag + guard);

    private bool IsSure(string guard) => !IsConvinced(guard) && _heard.Contains(guard);

    private bool HasProofAgainst(string guard) => InHand.Length > 0 && IsSure(guard) && Refutes(InHand, guard);

    /// <summary>Where to go: to hear what somebody is sure of, then along the queue, and back to him with what proves him wrong.</summary>
    private string Wanted()
    {
        string guard = guards.Find(HasProofAgainst) ?? guards.Find(IsSure) ?? guards.Find(guard => !IsConvinced(guard)) ?? "";
        string helpful = guard.Length > 0 && _mistakes >= Patience ? HolderAgainst(guard) : "";
        return !_heard.Contains(guard) || HasProofAgainst(guard) ? guard : helpful.Length > 0 ? helpful : queue.FindLast(who => !_seen.Contains(who)) ?? (InHand.Length == 0 ? queue[^1] : guard);
    }

    private void Look(string who)
    {
        _riddleUntil = IsAtLoss ? Time.Now + Riddle : _riddleUntil;
        InHand = who;
        if (_seen.Add(who))
        {
            Say(who, MomentOf(who));
        }
    }

    private void Ask(string guard)
    {
        bool isNew = _heard.Add(guard);
        if (isNew || InHand.Length == 0)
        {
            _riddleUntil = isNew ? Time.Now + Riddle : _riddleUntil;
            _notedAt = Time.Now + 2.0 * CallsUI.SecondsFor(_talks.LinesOf(Calls, guard + "_sure").First().Texts[0].Text);
            Say(guard, guard + "_sure");
            InHand = Remembered(guard) ?? InHand;
        }
        else if (Refutes(InHand, guard))
        {
            _saves.SetGameFlag(proofFlag + guard, true);
            Say(guard, guard + "_proof");
            OnConvinced(guard, InHand);
            (InHand, _mistakes, _riddleUntil) = ("", 0, 0.0);
        }
        else
        {
            _mistakes++;
            Say(guard, guard + "_wrong");
        }
    }
}
