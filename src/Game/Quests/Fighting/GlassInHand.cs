using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// A fight with a full glass in the left hand. Blows, guard and parry keep it full, a roll spills half, a fall everything. Then all
/// lower their fists until it is filled again. What is left at the end he drinks, and it does him good. Calls: when=half, spilt, kept.
/// </summary>
public sealed class GlassInHand : StepPart
{
    private const float Half = 0.5f, Empty = 0.3f, Kept = 0.95f, BeforeFilled = 2.4f;

    public string glass = "teaglass";
    public string emptyGlass = "glass_empty";

    /// <summary>How long the others wait for whoever has spilt, and what they do meanwhile.</summary>
    public float pause = 4f;
    public ClipTransition? does;

    /// <summary>The share of his health that a full glass is worth, and what the first new one is.</summary>
    public float refreshes = 0.5f;
    public float consoles = 0.1f;
    public string drops = "Splash";

    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private HeldThing? _held;
    private bool _wasRolling, _isConsoled;
    private double _filledAt;

    /// <summary>How full it is, from 0 to 1.</summary>
    public float Left { get; private set; } = 1f;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!Step.IsOpen || !_fights.IsCombatModeEnabled || _fights.IsInCombatIntro || Player is not { Stats.CurrentHealth: > 0f } player)
        {
            PutDown();
            return;
        }

        if (!_held.IsAlive() && player.Animator?.Playback is { } body)
        {
            _held = HeldThing.Give(body, Left > 0f ? glass : emptyGlass, Bone.LeftHand);
        }

        if (Left <= 0f)
        {
            if (Time.Now >= _filledAt)
            {
                Fill(1f);
            }

            return;
        }

        bool isRolling = player.Dodge is { IsDodging: true };
        if (player.Get<FighterBody>() is { IsDown: true })
        {
            Spill(player, 0f);
        }
        else if (isRolling && !_wasRolling)
        {
            Spill(player, Left * Half);
        }

        _wasRolling = isRolling;
    }

    /// <summary>The fight is over: he drinks.</summary>
    private protected override void OnEnded()
    {
        if (Left >= Kept)
        {
            Say("kept");
        }

        if (Player?.Get<PlayerStats>() is { } stats)
        {
            stats.Heal(stats.MaxHealth * refreshes * Left, false);
        }

        PutDown();
    }

    private protected override void OnInterrupted() => Fill(1f);

    protected override void OnDisable()
    {
        PutDown();
        base.OnDisable();
    }

    private void Spill(PlayerManager player, float left)
    {
        _audio.PlaySFXAtPosition(drops, player.Transform.Position);
        if (left > Empty)
        {
            Left = left;
            Say("half");
            return;
        }

        Fill(0f);
        _filledAt = Time.Now + BeforeFilled;
        Say("spilt");
        if (!_isConsoled && player.Get<PlayerStats>() is { } stats)
        {
            _isConsoled = true;
            stats.Heal(stats.MaxHealth * consoles, false);
        }

        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count; i++)
        {
            enemies[i].KeepTruce(does?.Clip, pause, isSpared: true);
        }
    }

    private void Fill(float left)
    {
        Left = left;
        PutDown();
    }

    private void PutDown()
    {
        if (_held.IsAlive())
        {
            _held.Object.Destroy();
        }

        _held = null;
    }
}
