using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// Now and then a string gives way in the middle of a fight, and a bulb falls. Whoever catches it, both stop for a moment: the player
/// with the interact key, every other time his opponent. Calls: when=caught and galih_caught.
/// </summary>
public sealed class FallingBulbs : StepPart
{
    private const float FallHeight = 4.4f, HandHeight = 1.2f, BesideMetres = 1.1f, FightWithinMetres = 25f;
    private const float SwaysForSeconds = 0.7f, FallsForSeconds = 1f, StopsForSeconds = 2f;

    /// <summary>So far one stretches for it, with both feet on the ground.</summary>
    private const float ReachMetres = 2.6f;

    private const float SwingMetres = 0.22f, SwingRate = 24f;

    [MustBeSet] public SceneObject? bulb;

    /// <summary>The seconds until the next one.</summary>
    public float shortest = 10f;
    public float longest = 15f;

    /// <summary>What his opponent does while both stop, and what the player does to catch.</summary>
    public ClipTransition? rests;
    public ClipTransition? catches;
    public string prompt = "CATCH_BULB";

    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private Vector3 _place;
    private float _time, _next;
    private int _missed;

    /// <summary>Whether there is one to be caught.</summary>
    public bool IsFalling => bulb!.ActiveSelf && _time > SwaysForSeconds;

    internal override bool IsOffered => IsFalling && IsStanding && Maths.Level(_place - Player!.Transform.Position).Length() < ReachMetres;

    internal override bool HasKey => IsOffered;

    /// <summary>What there is to catch is seen where the prompt is.</summary>
    internal override Vector3? SignPlace => bulb!.ActiveSelf ? bulb.Transform.Position : null;

    internal override bool ServesFighters => true;

    internal override bool OnKey()
    {
        if (Player?.Animator?.Playback is { } body)
        {
            Gesture(body, catches, StopsForSeconds);
        }

        Stop("caught");
        return true;
    }

    protected override void OnStart()
    {
        Thing.Offer(prompt);
        bulb!.SetActive(false);
        _next = shortest;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!Step.IsOpen || !_fights.IsCombatModeEnabled || _fights.IsInCombatIntro || Player is not { } player || !IsPlayerWithin(FightWithinMetres))
        {
            bulb!.SetActive(false);
            return;
        }

        _time += Time.FrameTime;
        if (bulb!.ActiveSelf)
        {
            Fall();
        }
        else if (_time >= _next && IsStanding)
        {
            _time = 0f;
            _place = player.Transform.Position + player.Transform.Forward * BesideMetres;
            bulb.SetActive(true);
            _audio.PlaySFXAtPosition("TrolleyWheel", _place + Vector3.UnitY * FallHeight);
        }
    }

    private protected override void OnInterrupted() => bulb!.SetActive(false);

    private bool IsStanding => Player?.Get<FighterBody>() is { IsDown: false };

    private void Fall()
    {
        float fallen = MathF.Max(0f, _time - SwaysForSeconds) / FallsForSeconds, sways = _time < SwaysForSeconds ? SwingMetres * MathF.Sin(_time * SwingRate) : 0f;
        bulb!.Transform.Position = _place + new Vector3(sways, FallHeight * (1f - fallen * fallen), 0f);
        if (fallen * fallen * FallHeight > FallHeight - HandHeight && _missed % 2 == 1)
        {
            Stop("galih_caught");
            _missed++;
        }
        else if (fallen >= 1f)
        {
            _missed++;
            _audio.PlaySFXAtPosition("GlassBreak", _place);
            Rest();
        }
    }

    private void Stop(string moment)
    {
        Rest();
        foreach (EnemyAI enemy in _enemies.GetActiveEnemies())
        {
            enemy.KeepTruce(rests?.Clip, StopsForSeconds, true);
        }

        Say(moment);
    }

    private void Rest()
    {
        bulb!.SetActive(false);
        (_time, _next) = (0f, Host.Chance.Between(shortest, longest));
    }
}
