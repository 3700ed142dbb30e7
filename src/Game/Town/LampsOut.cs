using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Town;

/// <summary>
/// While it is there the lamps of the whole town go out, row by row, towards the place where it stands; the last one stays.
/// Whoever brings them back afterwards begins from there. With rows of less than nothing they come back: away from it, up to the last house.
/// </summary>
public sealed class LampsOut : Component
{
    /// <summary>How far away the first row goes out, how far the last light reaches, and how many metres a row is.</summary>
    public float first = 150f, last = 12f, row = 12f;

    /// <summary>Seconds before the first row, and between two.</summary>
    public float after = 0.7f, between = 0.2f;

    /// <summary>How much less one sees when all are out, and how fast eyes lose hold of things.</summary>
    private const float Blind = 0.62f, BlindRate = 0.3f;

    /// <summary>How loud each row is: farther away than this from the eye one hears none.</summary>
    private const float Hearing = 12f;

    [Inject] private TownLamps _lamps = null!;
    [Inject] private AudioManager _audio = null!;

    private float _passed;
    private int _out;

    protected override void OnEnable() => (_passed, _out) = (0f, 0);

    protected override void OnDisable() => _lamps.Blindness = 0f;

    protected override void OnFrame()
    {
        _passed += Time.FrameTime;
        if (_passed < after)
        {
            return;
        }

        Vector3 here = Transform.Position;
        int rows = (int)((_passed - after) / MathF.Max(0.01f, between)) + 1;
        float reach = MathF.Max(last, first - rows * row);
        bool comesBack = row < 0f;
        if (rows > _out && reach > last && Host.Cameras.Main is { } camera)
        {
            // The row whose turn it is, as one hears it from where one looks.
            Vector3 eye = camera.Transform.Position;
            _audio.PlaySFXAtPosition(comesBack ? "LampOn" : "LampOut", eye + Maths.Normalize(here - eye) * MathF.Min(Hearing, rows));
        }

        _out = rows;
        _lamps.Blindness = Maths.MoveToward(_lamps.Blindness, comesBack ? 0f : Blind, BlindRate * Time.FrameTime);
        (_lamps.LitCircle, _lamps.IsBlackout) = (new Vector3(here.X, here.Z, reach), !comesBack);
    }
}
