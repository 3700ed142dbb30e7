/*
 * Plays a started game by keys and mouse until a condition holds or the time is up. Go repeats
 * Step, which does the first thing that fits: wait for a load, press on through a talk or a
 * screen, strike an enemy, or walk after the kite. W stays down from one step of walking to the
 * next, so every other branch and the end of Go must let it go.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Tests.UI;
using Corvane.Game.UI;

namespace Corvane.Game.Tests.Quests;

/// <summary>
/// Somebody who knows nothing of the town: he runs after the kite, presses E at whatever offers itself, takes the first
/// answer, and wins his fights. He has keys and a mouse like everybody.
/// </summary>
internal sealed class Wanderer : IDisposable
{
    /// <summary>
    /// A turn of 12 degrees is 120 counts of the mouse. Less than half a metre between two looks
    /// means that he is stuck.
    /// </summary>
    private const float DegreesForCount = 0.1f, StuckWithin = 0.5f;

    private readonly List<EnemyAI> _enemies = [];
    /// <summary>
    /// The fixed seed gives the same row of side steps in each run.
    /// </summary>
    private readonly Random _aside = new(3);
    private Vector3 _wasAt;
    /// <summary>
    /// Two clocks: _looked is in Time.Now, _pressed in Time.RealNow.
    /// </summary>
    private double _looked, _pressed;

    public Wanderer(bool tellsStory = false)
    {
        Game = new OpenGame(tellsStory);
        Game.InTheStreet();
    }

    public OpenGame Game { get; }

    public Host Host => Game.Host;

    public QuestRegistry Quests => Game.Service<QuestRegistry>();

    public QuestKite Kite => Game.The<QuestKite>();

    /// <summary>
    /// Looked up at each use, not kept, because a load may bring another player.
    /// </summary>
    public PlayerManager Player => Game.Service<PlayerRegistry>().PlayerManager!;

    /// <summary>The longest time in which the way didn't get shorter.</summary>
    public double LongestStandstill { get; private set; }

    /// <summary>Goes on until something is true, or so many seconds of play have passed.</summary>
    public bool Go(Func<bool> isThere, double seconds)
    {
        // The limit runs on RealNow, the standstill on Now.
        double end = Host.Time.RealNow + seconds, since = Host.Time.Now;
        float shortest = float.PositiveInfinity;
        Vector3 goal = default;
        while (Host.Time.RealNow < end && !isThere())
        {
            Step();
            // The count starts anew without a kite, when its goal jumps by more than 60 m, or when
            // the way is over half a metre shorter: after 20 m, 19.6 isn't enough and 19.4 is.
            if (!Kite.IsFlying || Vector3.Distance(goal, Kite.Next) > 60f || Kite.Distance < shortest - 0.5f)
            {
                LongestStandstill = Math.Max(LongestStandstill, Kite.IsFlying ? Host.Time.Now - since : 0.0);
                (shortest, since, goal) = (Kite.IsFlying ? Kite.Distance : float.PositiveInfinity, Host.Time.Now, Kite.Next);
            }
        }

        Host.Devices.Set(Key.W, false);
        // Asked once more, since the last step before the limit may have brought it about.
        return isThere();
    }

    public void Dispose() => Game.Dispose();

    private void Step()
    {
        if (Game.Registry.IsLoading)
        {
            Host.Devices.Set(Key.W, false);
            Game.Frames();
        }
        else if (Game.Service<DialogueNotices>().Running != null || Host.World.Find<DialogueScreen>() != null || Host.World.Find<VictoryScreenUI>() != null)
        {
            Host.Devices.Set(Key.W, false);
            Press(Host.World.Find<VictoryScreenUI>() != null ? Key.Enter : Key.E);
        }
        else if (Host.World.Find<SchoolExamController>() != null)
        {
            Host.Devices.Set(Key.W, false);
            Press(Key.Enter);
        }
        else if (Fight())
        {
            Game.Frames(10);
        }
        else
        {
            Walk();
        }
    }

    /// <summary>
    /// Strikes only the first enemy that can fight and isn't dead; Step then lets ten frames pass
    /// before the next one.
    /// </summary>
    private bool Fight()
    {
        _enemies.Clear();
        Host.World.FindAll(_enemies);
        foreach (EnemyAI enemy in _enemies)
        {
            if (enemy.CanPerformCombatActions() && enemy.CurrentState != EnemyAI.State.Dead)
            {
                Host.Devices.Set(Key.W, false);
                enemy.TakeDamage(new HitData { DamageAmount = 100000f, Attacker = Player.Transform, HitDirection = Vector3.UnitZ, IsUnblockable = true, OverrideHitSound = "", OverrideHitVFX = "" });
                return true;
            }
        }

        return false;
    }

    private void Walk()
    {
        if (!Kite.IsFlying)
        {
            Game.Frames();
            return;
        }

        if (Host.World.Find<InteractableUI>() is { IsActiveAndEnabled: true } && Kite.Distance < 4f)
        {
            Press(Key.E);
        }

        float wish = Maths.Yaw(Maths.Level(Kite.Next - Player.Transform.Position)), view = Maths.Yaw(Maths.Level(Host.Cameras.Main!.View.Forward));
        // At most 12 degrees a step: 30 degrees take three steps, of 120, 120 and 60 counts.
        Host.Devices.MoveMouse(new Vector2(Math.Clamp(Maths.DeltaAngle(view, wish), -12f, 12f) / DegreesForCount, 0f));
        Host.Devices.Set(Key.W, true);
        Game.Frames();
        if (Host.Time.Now - _looked > 0.7)
        {
            if (Vector3.Distance(_wasAt, Player.Transform.Position) < StuckWithin)
            {
                // Something stands in the way: some steps aside or back.
                Key aside = _aside.Next(3) switch { 0 => Key.A, 1 => Key.D, _ => Key.S };
                Host.Devices.Set(Key.W, false);
                Host.Devices.Set(aside, true);
                // Between 15 and 69 frames, as the upper bound is left out.
                Game.Frames(_aside.Next(15, 70));
                Host.Devices.Set(aside, false);
            }

            (_wasAt, _looked) = (Player.Transform.Position, Host.Time.Now);
        }
    }

    /// <summary>
    /// Presses at most once in 0.4 seconds; in between frames pass, so that time goes on.
    /// </summary>
    private void Press(Key key)
    {
        if (Host.Time.RealNow - _pressed > 0.4)
        {
            _pressed = Host.Time.RealNow;
            Game.Press(key);
        }
        else
        {
            Game.Frames();
        }
    }
}
