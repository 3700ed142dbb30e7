/*
 * Sets up a fight for the combat tests: a PlayerCourse with effects, hit feedback, combat mode and
 * a sparring partner added to its world. The constructor runs the game until combat mode is on, so
 * a test starts in the middle of a fight. Tests then press keys, hand over blows made by Blow, and
 * let time pass with Wait. The PlayerCourse owns the host, and disposing this object disposes it.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Fighters;
using Corvane.Game.Tests.Player;

namespace Corvane.Game.Tests.Combat;

/// <summary>The real player and his sparring partner, face to face on an empty floor.</summary>
internal sealed class FightCourse : IDisposable
{
    private readonly PlayerCourse _course;

    public FightCourse(float apart = 1.5f, SparringRole role = SparringRole.Stand, int framesPerSecond = 60)
    {
        _course = new PlayerCourse(framesPerSecond);
        // The database is set before the first frame runs, as are the settings of the camera shake
        // below.
        Host.World.Create("Effects").Add<VFXEffectPooler>().database = Host.Assets.Get<VFXEffectDatabase>("effects/named");
        CameraShakeDriver feel = Host.World.Create("HitFeedback").Add<CameraShakeDriver>();
        (feel.light, feel.medium, feel.strong) = (Feel("light"), Feel("medium"), Feel("strong"));
        feel.combatCamera = Host.World.Find<CombatCenteredCamera>();
        feel.textTemplate = Host.Assets.Get<Template>("combat/number");
        Mode = Host.World.Create("CombatModeManager").Add<CombatModeManager>();
        // The partner stands on the z axis, turned by 180 degrees so that he looks back at the
        // player.
        Partner = Host.World.Copy(Host.Assets.Get<Template>("people/sparring")!, null, new Vector3(0f, 0f, apart), Maths.Turn(180f)).Get<SparringPartner>()!;
        Partner.role = role;
        // Lets the new objects run for a while before combat mode is entered; the second wait lets
        // the entry settle before the test begins.
        Wait(0.3f);
        Mode.EnterCombatImmediate();
        Wait(0.3f);
    }

    public Host Host => _course.Host;

    public PlayerCourse Course => _course;

    public CombatModeManager Mode { get; }

    public SparringPartner Partner { get; }

    /// <summary>
    /// Looked up on the player at each use rather than kept, like the two below.
    /// </summary>
    public PlayerCombat Combat => _course.Player.Get<PlayerCombat>()!;

    public PlayerStats Stats => _course.Player.Get<PlayerStats>()!;

    public PlayerGuard Guard => _course.Player.Get<PlayerGuard>()!;

    public VFXEffectPooler Effects => Host.Services.Resolve<VFXEffectPooler>()!;

    public float Distance => Maths.Level(Partner.Transform.Position - _course.Body.Position).Length();

    /// <summary>Who trains with a friend only sits down when he has lost; from now on he can be beaten in earnest.</summary>
    public void EndFriendship()
    {
        // Switching the partner off also stops him from acting, but his Transform can still serve
        // as the attacker of a blow.
        Partner.Enabled = false;
        Stats.SparedHealth = 0f;
    }

    /// <summary>A blow from the partner, as hard as wanted.</summary>
    public HitData Blow(float damage = 10f, HitPower power = HitPower.Medium) => new()
    {
        DamageAmount = damage, Power = power, Attacker = Partner.Transform, HitDirection = Vector3.UnitZ, OverrideHitSound = "", OverrideHitVFX = "",
    };

    /// <summary>Fights in a style from now on, with all its moves learned.</summary>
    public void TakeUp(string style)
    {
        // Replaces the saved mastery with a single style whose nodes are all unlocked, then makes
        // that style the current one. Going through LoadFromSave avoids having to earn the moves,
        // and drops what was learned in other styles.
        StyleMasteryService mastery = Host.Services.Resolve<StyleMasteryService>()!;
        mastery.LoadFromSave([new() { styleId = style, unlockedNodeIds = [.. mastery.TreeFor(style)!.Nodes.Select(node => node.NodeId)] }], style);
    }

    public void Attack(MouseButton button = MouseButton.Left)
    {
        // The button is down for exactly one frame. The release is seen only when the next frame
        // runs, so callers wait before they look at the result.
        Host.Devices.Set(button, true);
        _course.Frame();
        Host.Devices.Set(button, false);
    }

    public void Tap(Key key)
    {
        // Down for one frame, like Attack; without that frame the game would never see the press.
        _course.Hold(key);
        _course.Frame();
        _course.Release(key);
    }

    public void Wait(float seconds) => _course.Wait(seconds);

    public void Dispose() => _course.Dispose();

    private HitFeel? Feel(string power) => Host.Assets.Get<HitFeel>("feel/" + power);
}
