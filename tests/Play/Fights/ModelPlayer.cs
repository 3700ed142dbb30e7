/*
 * Plays by setting keys and mouse of the host's devices, as a person would, from what can be read
 * off the opponents. Each call of Steer first lets go of what was held long enough, finds the
 * nearest opponent and walks towards him, then lets StrikesInto or Defend answer blows, and only
 * if neither claims his hands goes on to Strike. The manner decides which of these steps take
 * part. Everything is timed by fields that hold moments of the host's time, and every scatter
 * comes from the given chance, so Rest has to clear them between fights.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Play.Fights;

/// <summary>
/// Somebody at the keys who always fights in the same manner, so that fights can be measured. He sees a blow when it begins,
/// needs his time to answer, and isn't exact.
/// </summary>
public sealed class ModelPlayer(Host host, PlayManner manner, Chance chance)
{
    private const float DegreesForCount = 0.1f, WalksBeyond = 4.5f, StrikesWithin = 6.5f, SeesBlows = 5.5f, SeesThrows = 11f;
    private const float LateToStrike = 0.15f, StrikesIntoWithin = 2.4f, SweepsWithin = 3f;
    private const int BlowsToProvoke = 3;
    private const double WaitsForAnswer = 0.6, GuardsFor = 1.0, UntilSpecialLands = 0.35;
    private const float RunsWithin = 14f;
    private const double PressSeconds = 0.06, ShortestReaction = 0.16, OutOfSight = 0.15, AfterContact = 0.15;
    /// <summary>
    /// Parry and roll begin so long before the expected contact; the After values are pauses before
    /// he can defend himself again.
    /// </summary>
    private const double ParryBefore = 0.10, ParryHeld = 0.3, RollBefore = 0.28, AfterGuard = 0.5, AfterRoll = 0.7;

    private readonly Dictionary<EnemyAI, Threat> _threats = [];
    /// <summary>
    /// When each key held by Hold is to be let go; W and the lasting guards are set directly and
    /// aren't in here.
    /// </summary>
    private readonly Dictionary<Key, double> _releases = [];
    /// <summary>
    /// From when on he may act on an opponent's guard, which is his reaction time after he first
    /// saw it.
    /// </summary>
    private readonly Dictionary<EnemyAI, double> _guardsSeen = [];
    private readonly List<EnemyAI> _over = [];
    /// <summary>
    /// The -99 stands for long ago, so that tests such as less than 0.9 s since then fail at the
    /// start.
    /// </summary>
    private double _nextPress, _nextDefence, _buttonUntil, _nextRoll, _guardsUntil, _rolledAt = -99.0, _openedAt = -99.0, _quietSince = double.NaN;
    private double _seenAt = double.NaN, _touchedAt = double.NaN;
    private MouseButton _button;
    private int _blow, _crowd;

    private double Now => host.Time.Now;

    private bool IsThinking => manner is PlayManner.Careful or PlayManner.Clumsy or PlayManner.Knowing or PlayManner.Schooled || OnlyAnswers;

    private bool OnlyAnswers => manner is PlayManner.Guarding or PlayManner.Stepping or PlayManner.Beginning;

    /// <summary>Does with keys and mouse what comes next; called before each frame.</summary>
    public void Steer(PlayerManager player, EnemyAIManager field)
    {
        foreach ((Key key, double until) in _releases)
        {
            if (Now >= until)
            {
                host.Devices.Set(key, false);
                // Removing during the loop is allowed for a Dictionary in current .NET; adding a
                // key here would break the loop.
                _releases.Remove(key);
            }
        }

        if (Now >= _buttonUntil)
        {
            host.Devices.Set(_button, false);
        }

        EnemyAI? near = null;
        float distance = float.MaxValue;
        _crowd = 0;
        foreach (EnemyAI enemy in field.GetActiveEnemies())
        {
            float away = Vector3.Distance(enemy.Transform.Position, player.Transform.Position);
            // The crowd counts everybody alive within reach of a sweep, also those who can't act
            // now, while the nearest is chosen only among those who can.
            _crowd += away < SweepsWithin && !enemy.IsDead ? 1 : 0;
            if (enemy.CanPerformCombatActions() && !enemy.IsDead && away < distance)
            {
                (near, distance) = (enemy, away);
            }
        }

        if (near != null && manner == PlayManner.Runner)
        {
            Run(player, near);
            return;
        }

        bool walks = near != null && distance > WalksBeyond && manner != PlayManner.Waiting;
        // Set in every frame, so W is also let go when he has come near enough or nobody is left.
        host.Devices.Set(Key.W, walks);
        if (near == null)
        {
            return;
        }

        if (walks)
        {
            float aside = Maths.DeltaAngle(Maths.Yaw(Maths.Level(host.Cameras.Main!.View.Forward)), Maths.Yaw(Maths.Level(near.Transform.Position - player.Transform.Position)));
            // Turns at most 12 degrees a frame: 30 degrees aside move the mouse by 120 counts, 4
            // degrees by 40. The view is what he walks along, so turning it steers him.
            host.Devices.MoveMouse(new Vector2(Math.Clamp(aside, -12f, 12f) / DegreesForCount, 0f));
        }

        // A strike into the blow comes first, and when it is made Defend isn't asked in this
        // frame. Manners that don't think skip both and never hold back.
        bool isWaiting = IsThinking && (manner is PlayManner.Schooled or PlayManner.Beginning && StrikesInto(player, near) || Defend(player, field));
        if (!isWaiting && distance < (manner == PlayManner.Waiting ? 3f : StrikesWithin) && Now >= _nextPress)
        {
            Strike(player, near);
        }
    }

    /// <summary>Lets go of everything and forgets the last fight.</summary>
    public void Rest()
    {
        // Includes keys that _releases doesn't know of, such as the W of a walk or the Q of a
        // lasting guard.
        foreach (Key key in (ReadOnlySpan<Key>)[Key.W, Key.A, Key.Q, Key.LeftShift])
        {
            host.Devices.Set(key, false);
        }

        host.Devices.Set(MouseButton.Left, false);
        host.Devices.Set(MouseButton.Right, false);
        _threats.Clear();
        _releases.Clear();
        _guardsSeen.Clear();
        (_nextPress, _nextDefence, _nextRoll, _guardsUntil, _blow, _quietSince, _openedAt) = (0.0, 0.0, 0.0, 0.0, 0, double.NaN, -99.0);
    }

    private void Strike(PlayerManager player, EnemyAI near)
    {
        switch (manner)
        {
            case PlayManner.Hammer or PlayManner.Waiting:
                Press(MouseButton.Left, 0.22, 0.15, 0.15);
                return;
            case PlayManner.SpecialHammer:
                Press(MouseButton.Right, 0.25, 0.15, 0.15);
                return;
            case PlayManner.Throwing:
                Press(chance.Happens(0.6f) ? MouseButton.Right : MouseButton.Left, 0.26, 0.05, 0.11);
                return;
            case PlayManner.GuardedRhythm:
                // Three left blows, a right one as the fourth, then a guard in place of the fifth.
                // The next press is put off to the end of the guard, and Q is let go 0.06 s before
                // that.
                _blow = Now >= _guardsUntil ? _blow + 1 : _blow;
                if (_blow > 4)
                {
                    _blow = 0;
                    _guardsUntil = _nextPress = Now + GuardsFor;
                    Hold(Key.Q, GuardsFor - PressSeconds);
                    return;
                }

                Press(_blow == 4 ? MouseButton.Right : MouseButton.Left, 0.3, 0.1, 0.1);
                // Waits longer after the fourth, so that the guard doesn't come before the special
                // has landed.
                _nextPress += _blow == 4 ? UntilSpecialLands : 0.0;
                return;
            case PlayManner.BlindRoller or PlayManner.SpecialRoller:
                if (Now >= _nextRoll)
                {
                    _rolledAt = Now;
                    // Rolls come 0.935 to 1.265 s apart, and blows only once 0.62 s have passed
                    // since the last one.
                    _nextRoll = Now + 1.1 * chance.Between(0.85f, 1.15f);
                    Hold(Key.LeftShift, PressSeconds);
                }
                else if (Now - _rolledAt > 0.62)
                {
                    Press(manner == PlayManner.SpecialRoller ? MouseButton.Right : MouseButton.Left, 0.24, 0.15, 0.15);
                }

                return;
            case PlayManner.Turtle:
                host.Devices.Set(Key.Q, true);
                return;
            case PlayManner.StrikingTurtle:
                // Runs in turns of 2.5 s by the clock: 0.7 s of blows, then 1.8 s of guard. At 5.5
                // s he strikes, at 6.0 s he guards.
                bool strikes = Now % 2.5 < 0.7;
                host.Devices.Set(Key.Q, !strikes);
                if (strikes)
                {
                    Press(MouseButton.Left, 0.3, 0.15, 0.15);
                }

                return;
        }

        if (((manner == PlayManner.Knowing || OnlyAnswers) && !MayBegin(near)) || (manner == PlayManner.Schooled && !IsTime(player, near)))
        {
            return;
        }

        // Once he has stopped attacking the series is over, and the count of its blows begins
        // again.
        if (player.Combat is { CurrentState: not PlayerState.Attacking })
        {
            _blow = 0;
        }

        if (manner == PlayManner.Rhythm)
        {
            Press(++_blow % 4 == 0 ? MouseButton.Right : MouseButton.Left, 0.26, 0.05, 0.11);
            return;
        }

        bool isGuarding = near.IsGuarding;
        if (isGuarding)
        {
            // TryAdd keeps the first moment, so a guard that is held doesn't put off his reaction
            // again in each frame.
            _guardsSeen.TryAdd(near, Now + React());
        }
        else
        {
            _guardsSeen.Remove(near);
        }

        // On a guard he has noticed he uses the special, and the count isn't raised, as the right
        // side isn't evaluated. Otherwise each fourth counted blow is special, or one in five by
        // chance when clumsy.
        bool isSpecial = (isGuarding && Now >= _guardsSeen[near]) || (manner == PlayManner.Clumsy ? chance.Happens(0.2f) : ++_blow % 4 == 0);
        if (manner == PlayManner.Knowing && near.Archetype is { Type: ArchetypeType.Tank or ArchetypeType.ShieldBearer })
        {
            Press(MouseButton.Right, 0.28, 0.05, 0.11);
            return;
        }

        // The second blow sweeps where several stand.
        isSpecial |= manner == PlayManner.Schooled && _blow == 2 && _crowd > 1 && player.Get<PlayerCombat>() is { CurrentStance.ThrowsAttackers: true };

        // Who boxes keeps the time, also on a guard.
        isSpecial &= manner != PlayManner.Schooled || player.Get<PlayerCombat>() is not { CurrentStance.BlowsToBreakGuard: > 0 };
        // The pause varies from about 0.247 to 0.289 s, and for the clumsy one from about 0.213 to
        // 0.369 s.
        Press(isSpecial ? MouseButton.Right : MouseButton.Left, 0.26, manner == PlayManner.Clumsy ? 0.18 : 0.05, manner == PlayManner.Clumsy ? 0.42 : 0.11);
    }

    /// <summary>Away from whoever is nearest, and round again before the ground ends.</summary>
    private void Run(PlayerManager player, EnemyAI near)
    {
        Vector3 place = Maths.Level(player.Transform.Position), away = Maths.Normalize(place - Maths.Level(near.Transform.Position));
        // 0 up to 14 from the middle and 1 from 28 on; at 21 it is 0.5, so half of his way leads
        // away from the opponent and the rest round the middle and a little inwards.
        float share = Maths.Clamp01((place.Length() - RunsWithin) / RunsWithin);
        Vector3 round = Maths.Normalize(new Vector3(place.Z, 0f, -place.X));
        Vector3 wanted = Maths.Normalize(away * (1f - share) + (round - Maths.Normalize(place) * share) * share);
        float aside = Maths.DeltaAngle(Maths.Yaw(Maths.Level(host.Cameras.Main!.View.Forward)), Maths.Yaw(wanted));
        host.Devices.Set(Key.W, true);
        host.Devices.MoveMouse(new Vector2(Math.Clamp(aside, -12f, 12f) / DegreesForCount, 0f));
    }

    /// <summary>In silat he waits for a blow, and strikes into it.</summary>
    private bool StrikesInto(PlayerManager player, EnemyAI near)
    {
        float seconds = near.SecondsToContact;
        // Set once when a blow is first noticed, as the moment from which he can act on it, and
        // forgotten when none is coming.
        _seenAt = seconds <= 0f ? double.NaN : double.IsNaN(_seenAt) ? Now + React() : _seenAt;
        // He must be idle, have had his time to react, and have at least 0.15 s left. With a
        // reaction of 0.27 s he makes it into a blow noticed 0.6 s before contact, but not into
        // one noticed 0.4 s before.
        if (player.Get<PlayerCombat>() is not { CurrentState: PlayerState.Idle } combat || (manner == PlayManner.Schooled && combat is not { CurrentStance.ThrowsAttackers: true }) || double.IsNaN(_seenAt) || Now < _seenAt
            || seconds < LateToStrike || Vector3.Distance(near.Transform.Position, player.Transform.Position) > StrikesIntoWithin || Now < _buttonUntil)
        {
            return false;
        }

        Press(MouseButton.Left, manner == PlayManner.Schooled ? 0.5 : 0.3, 0.05, 0.11);
        return true;
    }

    /// <summary>Whether his style wants the next blow now: at rest until the other one strikes or sways, or right after the last one has touched.</summary>
    private bool IsTime(PlayerManager player, EnemyAI near)
    {
        if (player.Get<PlayerCombat>() is not { CurrentStance: { } style } combat)
        {
            return true;
        }

        if (style.ThrowsAttackers && near is not BossAI)
        {
            // Some blows make the other one answer: that is what he waits for.
            _quietSince = combat.CurrentState == PlayerState.Attacking ? Now : double.IsNaN(_quietSince) ? 0.0 : _quietSince;
            // He goes on with a series up to three counted blows, then rests until the other one
            // is open or down, or until 0.6 s have passed since his last attack.
            return (combat.CurrentState == PlayerState.Attacking && _blow < BlowsToProvoke) || near.IsOpen || near.IsKnockedDown || Now - _quietSince > WaitsForAnswer;
        }

        if (style.BlowsToBreakGuard > 0 && combat.CurrentState == PlayerState.Attacking)
        {
            // NaN while his blow is still to touch, and a comparison with NaN is false, so he
            // waits. After the touch he presses some 0.07 s later.
            _touchedAt = combat.SecondsToTouch > 0f ? double.NaN : double.IsNaN(_touchedAt) ? Now + Around(0.07, 0.03) : _touchedAt;
            return Now >= _touchedAt;
        }

        return true;
    }

    /// <summary>Against some he lets the other begin: they are open for a moment once they have struck and met nobody.</summary>
    private bool MayBegin(EnemyAI near)
    {
        if (!OnlyAnswers && near.Archetype is not { Type: ArchetypeType.Rusher or ArchetypeType.Grappler or ArchetypeType.Berserker or ArchetypeType.ChainWielder or ArchetypeType.CounterFighter })
        {
            return true;
        }

        if (near.IsOpen)
        {
            _openedAt = _quietSince = Now;
            return true;
        }

        // The quiet begins anew as long as any threat is noted.
        _quietSince = double.IsNaN(_quietSince) || _threats.Count > 0 ? Now : _quietSince;
        // He goes on for 0.9 s after the opening, and begins by himself after 3.5 s without a
        // threat, so that two who both wait don't stand there for ever.
        return Now - _openedAt < 0.9 || Now - _quietSince > 3.5;
    }

    /// <summary>Looks for blows and answers them.</summary>
    /// <returns>Whether he keeps his hands for that.</returns>
    private bool Defend(PlayerManager player, EnemyAIManager field)
    {
        foreach (EnemyAI enemy in field.GetActiveEnemies())
        {
            bool isThrow = enemy.ComingBlow is { IsRangedProjectile: true };
            float distance = Vector3.Distance(enemy.Transform.Position, player.Transform.Position), seconds = enemy.SecondsToContact;
            // Blows meant for somebody else, or begun too far away, aren't noticed; throws are
            // seen from twice as far.
            if (seconds <= 0f || enemy.IsDead || enemy.GetCurrentTarget() != player.Transform || distance > (isThrow ? SeesThrows : SeesBlows))
            {
                continue;
            }

            // One entry serves one blow: reaction, answer and error are drawn once and kept until
            // 0.15 s after contact, and a later blow draws them anew.
            if (!_threats.TryGetValue(enemy, out Threat? threat) || Now > threat.Contact + AfterContact)
            {
                double answers = Now + React() + (enemy.IsVisibleToCamera(host.Cameras.Main) ? 0.0 : OutOfSight);
                _threats[enemy] = threat = new Threat { Answers = answers, Answer = Choose(enemy), Error = Around(0.0, manner == PlayManner.Clumsy ? 0.10 : 0.05) };
            }

            // Something thrown needs its way as well: from 9 away at a speed of 15 it arrives 0.6
            // s after it leaves the hand.
            double flight = isThrow ? distance / enemy.ComingBlow!.ThrowProjectileConfig!.ProjectileHorizontalSpeed : 0.0;
            // Renewed in each frame while the blow is coming, so the answer follows a blow that
            // slows down.
            threat.Contact = Now + seconds + flight;
        }

        bool isWaiting = false;
        foreach ((EnemyAI enemy, Threat threat) in _threats)
        {
            // A blow that was stopped is no threat any more; something thrown is on its way alone.
            bool isOff = enemy.SecondsToContact <= 0f && threat.Contact - Now > 0.05 && enemy is { IsThrower: false };
            if (isOff || Now > threat.Contact + AfterContact)
            {
                _over.Add(enemy);
                continue;
            }

            // Without an answer, or before he has reacted, he doesn't hold back and goes on
            // striking.
            if (threat.Answer == Answer.None || Now < threat.Answers)
            {
                continue;
            }

            isWaiting = true;
            // With contact at 10.00 s a roll is due at 9.72 and a parry at 9.90, each shifted by
            // the error of this blow. A plain guard is due at once.
            double due = threat.Answer switch { Answer.Roll => threat.Contact - RollBefore + threat.Error, Answer.Parry => threat.Contact - ParryBefore + threat.Error, _ => 0.0 };
            if (threat.IsDone || Now < due || Now < _nextDefence)
            {
                continue;
            }

            threat.IsDone = true;
            // A guard stays up until 0.15 s after contact, a parry lasts 0.3 s, and a roll is only
            // a tap.
            double held = threat.Answer == Answer.Guard ? Math.Max(0.3, threat.Contact + AfterContact - Now) : threat.Answer == Answer.Parry ? ParryHeld : PressSeconds;
            Hold(threat.Answer == Answer.Roll ? Key.LeftShift : Key.Q, held);
            if (manner == PlayManner.Stepping)
            {
                Hold(Key.A, held);
            }

            _nextDefence = Now + held + (threat.Answer == Answer.Roll ? AfterRoll : AfterGuard);
        }

        // Removed after the loop, from the list gathered in it, which is then emptied for the next
        // frame.
        _over.ForEach(enemy => _threats.Remove(enemy));
        _over.Clear();
        return isWaiting;
    }

    private Answer Choose(EnemyAI enemy)
    {
        if (OnlyAnswers)
        {
            return manner switch { PlayManner.Guarding => Answer.Parry, PlayManner.Stepping => Answer.Roll, _ => Answer.None };
        }

        Answer right = enemy is BossAI || enemy.ComingBlow is { IsBeyondGuard: true } or { IsRangedProjectile: true } ? Answer.Roll : Answer.Parry;
        // The clumsy one chooses rightly in 55 of 100 cases, merely guards in about 25 and does
        // nothing in about 20. For others no chance is drawn.
        return manner != PlayManner.Clumsy || chance.Happens(0.55f) ? right : chance.Happens(0.55f) ? Answer.Guard : Answer.None;
    }

    private double React() => Math.Max(ShortestReaction, manner == PlayManner.Clumsy ? Around(0.45, 0.10) : Around(0.27, 0.05));

    /// <summary>A number near the middle, mostly within the spread.</summary>
    private double Around(double middle, double spread)
    {
        double sum = 0.0;
        for (int i = 0; i < 6; i++)
        {
            sum += chance.Value;
        }

        // If each value is even between 0 and 1, six of them have a middle of 3 and a deviation of
        // √0.5. Multiplied by √0.5 that is half the spread, so about 95 of 100 results lie within
        // it, and none lies farther out than 2.12 times the spread.
        return middle + (sum - 3.0) * Math.Sqrt(0.5) * spread;
    }

    private void Press(MouseButton button, double pause, double sooner, double later)
    {
        (_button, _buttonUntil) = (button, Now + PressSeconds);
        host.Devices.Set(button, true);
        // Only one button is remembered for letting go, so a pause has to be longer than the 0.06
        // s of a press; the shortest one in use is about 0.19 s.
        _nextPress = Now + pause * chance.Between((float)(1.0 - sooner), (float)(1.0 + later));
    }

    private void Hold(Key key, double seconds)
    {
        host.Devices.Set(key, true);
        // Holding a key again replaces its end, even by an earlier one.
        _releases[key] = Now + seconds;
    }

    private enum Answer
    {
        None,
        Guard,
        Parry,
        Roll,
    }

    /// <summary>A blow that he has seen.</summary>
    private sealed class Threat
    {
        /// <summary>
        /// The earliest moment at which he can answer. Contact is the moment he expects the blow,
        /// and Error, drawn once, is how much too early or too late he is.
        /// </summary>
        public double Answers;
        public double Contact;
        public double Error;
        public Answer Answer;
        public bool IsDone;
    }
}
