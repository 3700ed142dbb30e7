using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Town;

/// <summary>Lets what lies below it go on piece by piece, and all lamps around burn brighter with each, or darker, as long as it is there.</summary>
public sealed class LightsUp : Component
{
    /// <summary>Whoever is farther away sees nothing of it.</summary>
    private const float Reach = 40f;

    /// <summary>Seconds before the first piece, and between two.</summary>
    public float after, between;

    /// <summary>How much brighter the lamps burn when all of it is on: 1 for twice as bright, -1 for dark.</summary>
    public float brighter = 1f;

    /// <summary>What colour all light around has before the first piece is on, and when all of it is.</summary>
    public Color before = Color.White, color = Color.White;

    /// <summary>What each piece sounds like.</summary>
    public string sound = "LampOn";

    [Inject] private TownLamps _lamps = null!;
    [Inject] private AudioManager _audio = null!;

    private float _passed;
    private int _lit;
    private bool _isFelt;

    protected override void OnEnable()
    {
        (_passed, _lit) = (0f, 0);
        foreach (Transform piece in Transform.Children)
        {
            piece.Object.SetActive(between <= 0f);
        }
    }

    protected override void OnDisable() => Feel(false);

    protected override void OnFrame()
    {
        int count = Transform.Children.Count;
        _passed += Time.FrameTime;
        while (between > 0f && _lit < count && _passed >= after + _lit * between)
        {
            SceneObject piece = Transform.Children[_lit++].Object;
            piece.SetActive(true);
            _audio.PlaySFXAtPosition(sound, piece.Transform.Position);
        }

        Feel(Host.Cameras.Main is { } camera && System.Numerics.Vector3.Distance(camera.Transform.Position, Transform.Position) < Reach);
        if (_isFelt)
        {
            float share = between > 0f && count > 0 ? (float)_lit / count : 1f;
            Light(1f + brighter * share, Color.Lerp(before, color, share));
        }
    }

    /// <summary>Whoever leaves has the lamps of everywhere else again.</summary>
    private void Feel(bool isFelt)
    {
        if (_isFelt && !isFelt)
        {
            Light(1f, Color.White);
        }

        _isFelt = isFelt && (brighter != 0f || color != Color.White);
    }

    /// <summary>What only colours the light leaves the lamps to whoever dims them meanwhile.</summary>
    private void Light(float power, Color tint)
    {
        _lamps.Power = brighter != 0f ? power : _lamps.Power;
        _lamps.Tint = tint;
    }
}
