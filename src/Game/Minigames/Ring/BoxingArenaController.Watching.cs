/*
 * Turns what the fighters report into sounds, effects, shakes and speech, and keeps count of what
 * the corner later talks about. Listen connects a fighter once he is spawned; ShowBlow and
 * TellTired then count into _seen, and the round loop adds the time spent guarding. That loop also
 * calls Shout in each frame of a round. _seen is emptied at the bell that opens a round, so
 * Advise, called in the pause, speaks of the round just fought, while _shouted, _fought and
 * _shoutedAt last for a whole match.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Voices;

namespace Corvane.Game.Minigames.Ring;

/// <summary>What the blows look and sound like, who calls out, and what Mang Ujang has seen from the corner.</summary>
public sealed partial class BoxingArenaController
{
    private const string Corner = "ring_corner", Talk = "ring_";
    private const float FaceHeight = 1.45f, BeforeFace = 0.3f, MostGuard = 12f;
    /// <summary>
    /// A count has to go beyond these: the seventh blocked blow brings the advice, not the sixth,
    /// and the third can bring the shout.
    /// </summary>
    private const int MostBlocked = 6, SomeBlocked = 2, MostDodged = 4;

    /// <summary>Between two shouts from the corner, and how long before the bell the last one comes.</summary>
    private const float BetweenShouts = 11f, BeforeBell = 10f;

    [Inject] private Talks _talks = null!;
    [Inject] private VFXEffectPooler _effects = null!;
    [Inject] private CameraShakeDriver _feel = null!;

    [Inject] private GameCalls _calls = null!;

    private readonly HashSet<string> _shouted = [];
    private Seen _seen;
    /// <summary>
    /// Seconds fought in this match, over all its rounds, and their number at the last shout. Both
    /// start at 0, so the first shout comes after 11 seconds at the earliest.
    /// </summary>
    private float _fought, _shoutedAt;

    /// <summary>What the player did in a round.</summary>
    private struct Seen
    {
        public int Blocked, Uppercuts, Tired, Dodged;
        public float Guarded;
    }

    /// <summary>
    /// Once for each fighter: connected twice, he would have every blow counted and heard twice.
    /// </summary>
    private void Listen(BoxingFighter fighter)
    {
        fighter.OnKO += OnKO;
        fighter.OnPunch += ShowSign;
        fighter.OnPunched += ShowBlow;
        fighter.OnStep += PlayStep;
    }

    private void PlayStep(BoxingFighter fighter) => _audio.PlaySFXAtPosition(fighter.stepSfx, fighter.Transform.Position);

    private void ShowSign(BoxingFighter fighter, BoxingMove blow)
    {
        _audio.PlaySFX(fighter.SignOf(blow));
        string sign = blow.ToString().ToLowerInvariant();
        // Only the opponent calls out, and only if his talk has a spoken row for this blow, found
        // by its name in small letters, such as "uppercut".
        if (fighter != PlayerFighter && _talks.Find(Talk + fighter.portrait)?.Rows.Find(row => row.Kind == TalkRowKind.Say && row.When == sign) is { } call)
        {
            _audio.PlaySFX("TalkHigh");
            _hud!.Shout(call.Texts[Math.Min(Host.Texts.Language, call.Texts.Length - 1)].Text);
        }
    }

    private void ShowBlow(BoxingFighter victim, BoxingMove blow, BoxingOutcome outcome)
    {
        // All is counted from the player's side: what he dodged and the uppercuts that hit him, or
        // else the blows of his that were blocked.
        if (victim == PlayerFighter)
        {
            _seen.Dodged += outcome == BoxingOutcome.Dodged ? 1 : 0;
            _seen.Uppercuts += outcome == BoxingOutcome.Landed && blow == BoxingMove.Uppercut ? 1 : 0;
        }
        else
        {
            _seen.Blocked += outcome == BoxingOutcome.Blocked ? 1 : 0;
            // The opponent's mind is asked only about blows that landed, since the conditions
            // before it have to hold first.
            if (outcome == BoxingOutcome.Landed && victim.Get<BoxingEnemyAI>() is { } mind && mind.NoticeHit())
            {
                Say("surprised");
            }
        }

        // Nobody was touched, so there is no effect and no shake. This comes after the counting,
        // or dodges would be lost.
        if (outcome is BoxingOutcome.Dodged or BoxingOutcome.Missed)
        {
            _audio.PlaySFXAtPosition("Woosh", victim.Transform.Position);
            return;
        }

        // A blocked blow feels light, whichever it was.
        HitPower power = outcome == BoxingOutcome.Blocked ? HitPower.Light : BoxingFighter.PowerOf(blow);
        // Points level from the victim to his opponent, or straight ahead if he has none. The
        // effect so appears at the height of the face, a little towards the one who hit.
        Vector3 from = victim.Opponent is { } other ? Maths.Normalize(Maths.Level(other.Transform.Position - victim.Transform.Position)) : victim.Transform.Forward;
        Vector3 place = victim.Transform.Position + Vector3.UnitY * FaceHeight + from * BeforeFace;
        HitFeel? feel = _feel.FeelOf(power);
        _effects.Spawn(outcome == BoxingOutcome.Blocked ? "BlockEffect" : feel?.Effect, place, Maths.Look(-from), _audio);
        if (outcome == BoxingOutcome.Landed && feel != null)
        {
            _audio.PlaySFXAtPosition(feel.Sound, place);
        }

        _feel.Shake(victim.Transform, 0f, place, false, power);
        if (victim.IsDown)
        {
            _audio.PlaySFXAtPosition("Drop", victim.Transform.Position);
        }
    }

    /// <summary>In the middle of a round he shouts what he sees, each thing once a match.</summary>
    private void Shout()
    {
        if (_fought - _shoutedAt < BetweenShouts)
        {
            return;
        }

        // The first that holds is taken: with 8 seconds left it is "bell", however weak either of
        // them is. "into" steps aside once it has been used, which lets "feet" have its turn.
        string moment = _timeLeft < BeforeBell ? "bell"
            : PlayerFighter!.Stamina < PlayerFighter.maxStamina * 0.3f ? "breathe"
            : Enemy!.Hp < Enemy.maxHp * 0.35f ? "nearly"
            : PlayerFighter.Hp < PlayerFighter.maxHp * 0.4f ? "hurt"
            : _seen.Guarded > MostGuard * 0.5f ? "out"
            : _seen.Blocked > SomeBlocked && !_shouted.Contains("into") ? "into"
            : "feet";
        // Add is false for a moment already used in this match, and then nothing is said. The
        // pause starts anew only if Say returns true.
        if (_shouted.Add(moment) && _talks.Say(Corner, moment))
        {
            _shoutedAt = _fought;
        }
    }

    /// <summary>
    /// Connected to the player alone. The second time in a round is enough for the advice "tired",
    /// if nothing before it fits.
    /// </summary>
    private void TellTired()
    {
        _seen.Tired++;
        _hud?.WarnStamina();
    }

    /// <summary>The opponent says something of his own.</summary>
    private void Say(string when) => _talks.Say(Talk + Enemy!.portrait, when);

    /// <summary>Between two rounds: the first that fits.</summary>
    private void Advise() => _talks.Say(Corner, _seen switch
    {
        { Blocked: > MostBlocked } => "blocked",
        { Uppercuts: > 1 } => "uppercut",
        { Tired: > 1 } => "tired",
        { Guarded: > MostGuard } => "guard",
        { Dodged: > MostDodged } => "dodged",
        _ => "else",
    });
}
