using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;

namespace Corvane.Game.Quests.Signs;

/// <summary>
/// Somebody who plays a game of signs with the player: each sign wants one answer, in time, and some want none. Whoever has
/// answered each round may talk to him, and the step is done. Calls: when=rules, free, ticket, paid and won, early for whoever
/// answers before there is a sign, and the name of a sign, with _wrong behind it for those who answer wrongly.
/// </summary>
public sealed class Practice : StepPart
{
    /// <summary>How far one may be for the next round. Each roll leads two metres away, and nobody runs back in between: he steps after.</summary>
    private const float Field = 10f, FieldOfRolls = 28f;

    private const float FriendsWithin = 7f;
    private const float RulesFor = 3.5f, BeforeNext = 1.3f, Reply = 0.9f, LongReply = 1.5f;

    /// <summary>Whoever holds the key for so long means more than a tap.</summary>
    private const float DoesMore = 0.22f;

    /// <summary>Whoever has rolled away from a round's last sign hears so while he gets up.</summary>
    private const double Rolled = 0.6;
    private const int MistakesBeforeHint = 2, MorePatience = 3;

    /// <summary>So many answers without a sign are as good as a wrong one, and every other is remarked on.</summary>
    private const int EarlyForMistake = 6, EarlyForCall = 2;

    /// <summary>Whoever falls lies so long, and gets up faster than he goes to a chair.</summary>
    private const float Lies = 1.5f, BackToPlace = 2f;

    /// <summary>Where the eye stands that sees both: so far to the side, so high, looking at their chests.</summary>
    private const float Aside = 3.1f, EyeHeight = 1.5f, ChestHeight = 1.05f, Lens = 46f;
    private const float Opposite = 1.7f, FreeAround = 0.3f;

    /// <summary>The signs of each round: one, or several with a space between. A name that isn't among the signs is a sound.</summary>
    public List<string> rounds = [];
    public List<PracticeSign> signs = [];
    public ClipTransition? sign;

    /// <summary>What the player does about a sign, and how that looks where it isn't a roll or a jump.</summary>
    public SignAnswer answer = SignAnswer.Roll;
    public ClipTransition? reply;

    /// <summary>The same for whoever holds the key.</summary>
    public ClipTransition? longReply;

    /// <summary>What the interact key says meanwhile, if it is the answer.</summary>
    public string prompt = "";

    /// <summary>What it says between the signs; nothing where it always says the same.</summary>
    public string waits = "";

    /// <summary>An answer counts from so soon after a sign until so late, below 0 also before it. In the last round it has to come by then.</summary>
    public float soonest = 0.05f;
    public float latest = 1.05f;
    public float latestAtEnd;

    /// <summary>The seconds before each round. Whoever makes both the same has a rhythm.</summary>
    public float shortestPause = 1.2f;
    public float longestPause = 3f;

    /// <summary>Whether he gives signs only to somebody who waits for them.</summary>
    public bool wantsCalm;

    /// <summary>After so many mistakes he lets everybody through.</summary>
    public int patience = 5;

    /// <summary>
    /// What the game is there to teach: the lesson that names its key. It is shown to whoever doesn't find it, and he gets some
    /// more patience before he is let through without one right answer. When=lesson is called to him instead of the last ticket.
    /// </summary>
    public string teaches = "";

    /// <summary>Whether the lesson is there from the first sign on, since nobody would think of that key.</summary>
    public bool teachesAtOnce;

    /// <summary>How near he wants the player, and whether both are then seen from the side.</summary>
    public float playsWithin = 8f;
    public bool isSeenFromTheSide;

    /// <summary>Whether a round with a mistake is over as well, instead of being played again.</summary>
    public bool forgives;

    /// <summary>What those who play along do at the sign.</summary>
    public ClipTransition? leap;

    [Inject] private AudioManager _audio = null!;
    [Inject] private SaveSystemManager _saves = null!;

    private readonly List<QuestPerson> _friends = [];
    private Routine? _game;
    private double _signAt = double.NegativeInfinity, _answeredAt = double.NegativeInfinity;
    private float _latest, _held, _longest;
    private string _explained = "";
    private (bool IsCalling, int Wanted) _offered = (false, -1);

    /// <summary>How many signs that wanted something have got it, of those in all rounds.</summary>
    private int _wanted;
    private bool _watches, _wasAnswering, _hasWon, _wantsNothing;

    /// <summary>How many rounds are behind the player.</summary>
    private int _round;

    /// <summary>Whether he has given a sign that wants an answer, and there is still time for it.</summary>
    public bool IsCalling => !_wantsNothing && Time.Now - _signAt is > 0.0 and var since && since < _latest;

    /// <summary>Whether his last sign only looked like one.</summary>
    public bool IsFooling => _wantsNothing;

    /// <summary>Whether that one is still to be seen.</summary>
    public bool IsTeasing => _wantsNothing && Time.Now - _signAt < _latest;

    /// <summary>Whether the player has done something since the last sign, and how long ago.</summary>
    public bool IsAnswered => _answeredAt > _signAt;
    public double SinceAnswer => Time.Now - _answeredAt;

    /// <summary>How much of the time for an answer has passed, from 0 to 1.</summary>
    public float SignPassed => _latest > 0f ? Maths.Clamp01((float)(Time.Now - _signAt) / _latest) : 0f;

    /// <summary>How often he has given one.</summary>
    public int Signs { get; private set; }

    public bool IsPlaying => _game is { IsRunning: true };

    /// <summary>For how long the answer to his last sign is held, where a short one isn't enough.</summary>
    public float Holds { get; private set; }

    private bool IsInTime => _answeredAt - _signAt > soonest && _answeredAt - _signAt < _latest;

    /// <summary>Whether the lesson is there only while its key counts: where some signs want nothing, it would be wrong in between.</summary>
    private bool TeachesInTime => teachesAtOnce && signs.Exists(static one => one.wantsNothing);

    private float Reach => answer == SignAnswer.Roll ? FieldOfRolls : Field;

    /// <summary>Whoever plays with him is where he should be.</summary>
    public override bool IsInHand => IsPlaying && !_hasWon && IsPlayerWithin(Reach);

    internal override bool IsOffered => _hasWon || HasKey;

    internal override bool HasKey => IsPlaying && _round < rounds.Count && answer is SignAnswer.Use or SignAnswer.Fall;

    /// <summary>Whoever plays means the game, and no ring behind him.</summary>
    internal override bool IsAwaited => HasKey;

    /// <summary>Who stands still for it does it with his whole body.</summary>
    private BodyParts Moves => answer == SignAnswer.Guard ? BodyParts.All : BodyParts.UpperBody;

    private bool IsLying => Player is { Stats.IsKnockedDown: true };

    internal override bool IsToBeWatched => waits.Length > 0 && !IsCalling;

    /// <summary>Over him it would hide the very hand that he raises.</summary>
    internal override bool NeedsPicture => HasKey;

    internal override bool OnKey()
    {
        if (!IsLying)
        {
            Answer();
        }

        return true;
    }

    private protected override void OnRestored(int done) => _round = Math.Min(done, rounds.Count);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (IsPlaying)
        {
            Watch(isSeenFromTheSide && !_hasWon && IsPlayerWithin(playsWithin + 1f));
            if (waits.Length > 0 && !_hasWon)
            {
                OfferInTime();
            }

            bool isAnswering = IsAnswering(), begins = isAnswering && !_wasAnswering;
            _wasAnswering = isAnswering;
            if (begins)
            {
                Answer();
            }
            else if (isAnswering)
            {
                Hold();
            }

            FaceHim();
        }
        else if (!_hasWon && !Step.IsToCome && IsPlayerWithin(playsWithin))
        {
            _game = Run(Play());
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _game?.Stop();
        Watch(false);
        _signAt = double.NegativeInfinity;
        Explain("");
    }

    private void Explain(string lesson)
    {
        if (lesson != _explained)
        {
            _explained = lesson;
            World.Find<LessonsUI>()?.Insist(lesson);
        }
    }

    /// <summary>Shows both in profile: from behind the player hides whatever he should answer.</summary>
    private void Watch(bool watches)
    {
        if (watches && !_watches && Player is { } player)
        {
            _watches = true;
            Vector3 ahead = -Maths.Normalize(Maths.Level(Transform.Forward)), aside = Vector3.Cross(ahead, Vector3.UnitY) * Aside;
            player.Teleport(Transform.Position - ahead * Opposite, Maths.Look(ahead));

            // Guard and blows turn him to where he looks.
            player.LookAhead();
            Vector3 middle = Transform.Position - ahead * (Opposite * 0.5f), up = Vector3.UnitY * EyeHeight;
            Vector3 eye = middle + up + (Host.Physics.TouchesSphere(middle + up + aside, FreeAround, 1 << Layers.Obstacle) ? -aside : aside);
            LookFrom(eye, middle + Vector3.UnitY * ChestHeight, Lens);
        }
        else if (!watches && _watches)
        {
            _watches = false;
            LookAway();
        }
    }

    /// <summary>Says what the key does, and how many of his signs have got what they wanted. What only looks like one gets no key.</summary>
    private void OfferInTime()
    {
        (bool, int) now = (IsCalling, _wanted);
        if (_offered != now)
        {
            _offered = now;
            Thing.Offer($"{Host.Texts.Get(IsCalling ? prompt : waits)}  {_wanted}/{WantedIn(rounds.Count)}");
        }
    }

    /// <summary>How many signs want something in the first so many rounds.</summary>
    private int WantedIn(int count) => rounds.Take(count).Sum(round => round.Split(' ').Count(Wants));

    private bool Wants(string name) => signs.Find(one => one.name == name) is not { wantsNothing: true };

    private IEnumerator Play()
    {
        if (_round < rounds.Count)
        {
            Say("rules");
            if (waits.Length == 0 && answer is SignAnswer.Use or SignAnswer.Fall)
            {
                Thing.Offer(prompt);
            }

            Explain(teachesAtOnce && !TeachesInTime ? teaches : "");
            yield return Wait.Seconds(RulesFor);
        }

        int mistakes = 0;
        bool hasLearnt = teaches.Length == 0;
        while (_round < rounds.Count)
        {
            float pause = Host.Chance.Between(shortestPause, longestPause);
            int early = 0;
            for (double since = Time.Now; Time.Now - since < pause && early < EarlyForMistake;)
            {
                yield return null;
                if (wantsCalm && _answeredAt > since)
                {
                    since = _answeredAt;
                    if (early++ % EarlyForCall == 0)
                    {
                        Say("early");
                    }

                    if (answer == SignAnswer.Fall && Player is { } fallen)
                    {
                        yield return Run(GetUp(fallen));
                        since = Time.Now;
                    }
                }
            }

            yield return Wait.Until(() => IsPlayerWithin(Reach) && !IsLying);

            _latest = latestAtEnd > 0f ? float.Lerp(latest, latestAtEnd, _round / MathF.Max(1f, rounds.Count - 1f)) : latest;
            string wrong = early < EarlyForMistake ? "" : "early";
            string[] names = wrong.Length == 0 ? rounds[_round].Split(' ') : [];
            _wanted = WantedIn(_round);
            for (int i = 0; i < names.Length; i++)
            {
                (string name, bool isLast) = (names[i], i == names.Length - 1);
                PracticeSign? known = signs.Find(one => one.name == name);
                Give(known, name);
                if (TeachesInTime && !_wantsNothing)
                {
                    Explain(known is { teaches.Length: > 0 } ? known.teaches : teaches);
                }

                yield return Wait.Until(() => (Time.Now - _signAt >= _latest && !(_wasAnswering && IsInTime && _longest < Holds)) || (isLast && answer == SignAnswer.Roll && !_wantsNothing && IsInTime && Time.Now - _answeredAt > Rolled));
                bool isAnswered = IsInTime && _longest >= Holds;
                hasLearnt |= isAnswered && !_wantsNothing;
                if (hasLearnt || TeachesInTime)
                {
                    Explain("");
                }

                _wanted += isAnswered && !_wantsNothing ? 1 : 0;
                if (isAnswered == _wantsNothing)
                {
                    wrong = name + "_wrong";
                    if (known is { flag.Length: > 0 })
                    {
                        _saves.SetGameFlag(known.flag, true);
                    }
                }
            }

            // Whoever has a handful of tickets has paid for the rest.
            mistakes += wrong.Length > 0 ? 1 : 0;
            bool isPaid = mistakes >= (hasLearnt ? patience : patience + MorePatience);
            if (!hasLearnt && !TeachesInTime && mistakes >= MistakesBeforeHint)
            {
                Explain(isPaid ? "" : teaches);
            }

            int before = _round;
            _round = isPaid ? rounds.Count : wrong.Length == 0 || forgives ? _round + 1 : _round;
            _wanted = WantedIn(_round);
            if (Step.Progress is { type: ObjectiveType.ReachLocation, required: > 1 } && _round > before)
            {
                Step.Count(_round - before);
            }

            if (isPaid || wrong.Length == 0 || wrong == "early" || !Say(wrong))
            {
                Say(isPaid ? "paid" : !hasLearnt && mistakes == patience ? "lesson" : wrong.Length > 0 ? "ticket" : _round < rounds.Count ? "free" : "won");
            }

            yield return Wait.Seconds(BeforeNext);
            if (Player is { } player)
            {
                yield return answer switch
                {
                    SignAnswer.Roll => Run(Person.StepAfter(player.Transform, Opposite * 2f)),
                    SignAnswer.Fall => Run(GetUp(player)),
                    _ => null,
                };
            }
        }

        _hasWon = true;
        Watch(false);
        FreePlayer();
        Explain("");
        Thing.Offer(Person.ShownName, InteractionType.DIALOGUE);
        Thing.GoOn();
    }

    /// <summary>He has fallen backwards, and stands again where he stood.</summary>
    private IEnumerator GetUp(PlayerManager player)
    {
        yield return Wait.Until(() => !IsLying);
        if (player.IsAlive() && IsPlayerWithin(Reach))
        {
            player.MoveToPosition(Transform.Position + Maths.Normalize(Maths.Level(Transform.Forward)) * Opposite, null, BackToPlace);
            yield return Wait.Until(() => player is not { IsDestroyed: false, IsMovingToPosition: true });
        }
    }

    private void Give(PracticeSign? known, string name)
    {
        _signAt = Time.Now;
        (_wantsNothing, Holds, _longest) = (known is { wantsNothing: true }, known?.holds ?? 0f, 0f);
        Signs++;
        if (known is not { sound: "" })
        {
            _audio.PlaySFXAtPosition(known?.sound ?? name, Transform.Position, Transform);
        }

        Person.Show(known?.clip ?? sign);

        // Without sound the word is the sign: it waits for nobody.
        SayInstead(name);
        _friends.Clear();
        World.FindAll(_friends);
        foreach (QuestPerson friend in _friends)
        {
            if (friend != Person && Vector3.Distance(friend.Transform.Position, Transform.Position) < FriendsWithin)
            {
                friend.Show(leap);
            }
        }
    }

    /// <summary>Whether he is doing now what counts as an answer, however long it takes.</summary>
    private bool IsAnswering() => answer switch
    {
        SignAnswer.Roll => Player?.Dodge is { IsDodging: true },
        SignAnswer.Guard => Player?.Input.guard == true,
        SignAnswer.Jump => Player is { Grounded: false },
        _ => false,
    };

    /// <summary>Whoever keeps the key down does it longer, and more of it.</summary>
    private void Hold()
    {
        float before = _held;
        _held = (float)(Time.Now - _answeredAt);
        _longest = MathF.Max(_longest, _held);
        if (before < DoesMore && _held >= DoesMore && Player?.Animator?.Playback is { } body)
        {
            Gesture(body, longReply, LongReply, Moves);
        }
    }

    /// <summary>Whoever stands before him with his hands on the guard's key raises no fists, and looks at him. Who walks may go.</summary>
    private void FaceHim()
    {
        if (answer != SignAnswer.Guard || Player is not { } player)
        {
            return;
        }

        if (_watches && player.Input.move == Vector2.Zero)
        {
            HoldPlayer(player);
            player.Transform.Rotation = Maths.Look(Maths.Level(Transform.Position - player.Transform.Position));
        }
        else
        {
            FreePlayer();
        }
    }

    private void Answer()
    {
        (_answeredAt, _held) = (Time.Now, 0f);
        if (answer == SignAnswer.Fall)
        {
            Player?.Get<IDamageable>()?.ApplyKnockdown(new HitData { HitDirection = Maths.Normalize(Maths.Level(Transform.Position - Player.Transform.Position)), OverrideHitSound = "", OverrideHitVFX = "" }, true, Lies);
        }
        else if (Player?.Animator?.Playback is { } body)
        {
            Gesture(body, reply, Reply, Moves);
        }
    }
}

/// <summary>What the player does about a sign.</summary>
public enum SignAnswer
{
    Roll = 0,
    Use = 1,
    Guard = 2,
    Jump = 3,

    /// <summary>With the interact key, and backwards.</summary>
    Fall = 4,
}

/// <summary>One of the signs of a game.</summary>
public sealed class PracticeSign
{
    /// <summary>As the rounds name it, and as what is called with it does.</summary>
    public string name = "";
    public string sound = "";
    public ClipTransition? clip;

    /// <summary>Whether it only looks like a sign.</summary>
    public bool wantsNothing;

    /// <summary>For so many seconds its answer has to be held, and the lesson that says so instead of the game's own.</summary>
    public float holds;
    public string teaches = "";

    /// <summary>The flag for whoever has answered it wrongly.</summary>
    public string flag = "";
}
