/*
 * Plays dust effects at the player's feet, and only inside the town. Landings and rolls are found
 * by comparing frames in OnFrame, while steps come from marks in the running clips through OnMark.
 * Both ways end in Raise, which checks the place.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Player;

namespace Corvane.Game.Town;

/// <summary>The dust of the streets under running feet, in a roll, and where somebody comes down from a jump.</summary>
public sealed class PlayerDust : Component
{
    /// <summary>Walking raises none.</summary>
    private const float RunningSpeed = 3f;

    /// <summary>A shorter time in the air was a kerb or a stair.</summary>
    private const double SecondsOfAJump = 0.3;

    [Inject] private TownScenes _town = null!;

    private PlayerManager? _player;
    private ClipPlayer? _clips;
    private PlayerDodge? _dodge;
    private bool _wasDodging;
    private double _lastGrounded;

    protected override void OnStart()
    {
        _player = Get<PlayerManager>();
        _dodge = Get<PlayerDodge>();
        _clips = Get<ClipPlayer>();
        // Counted from now, so that the first frame on the ground isn't taken for a landing.
        _lastGrounded = Time.Now;
        if (_clips != null)
        {
            _clips.Marked += OnMark;
        }
    }

    protected override void OnFrame()
    {
        // In the air nothing below is updated, so the last grounded time stands still and its
        // distance from now is the time in the air.
        if (_player is not { Grounded: true })
        {
            return;
        }

        if (Time.Now - _lastGrounded > SecondsOfAJump)
        {
            Raise("LandDust", Transform.Position);
        }

        // Has to follow the landing check, which would otherwise measure zero.
        _lastGrounded = Time.Now;
        bool isDodging = _dodge?.IsDodging ?? false;
        if (isDodging && !_wasDodging)
        {
            Raise("RollDust", Transform.Position);
        }

        _wasDodging = isDodging;
    }

    protected override void OnDestroy()
    {
        if (_clips != null)
        {
            _clips.Marked -= OnMark;
        }
    }

    private void OnMark(MarkReached mark)
    {
        // While clips blend, those at half weight or less raise nothing, so a fading clip's steps
        // add no dust.
        if (mark.Weight > 0.5f && mark.Name.StartsWith("step", StringComparison.Ordinal) && _player is { Grounded: true } player && player.Locomotion.AnimationBlend > RunningSpeed)
        {
            Raise("StepDust", Transform.Position + Transform.Forward * 0.1f);
        }
    }

    private void Raise(string effect, Vector3 place)
    {
        if (_town.IsInTown(place))
        {
            Host.Effects.Play(effect, place, Transform.Forward);
        }
    }
}
