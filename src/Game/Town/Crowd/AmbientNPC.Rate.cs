namespace Corvane.Game.Town.Crowd;

public sealed partial class AmbientNPC
{
    /// <summary>Whoever is nearer may throw his shadow into the picture.</summary>
    private const float ShadowDistance = 10f;

    private float _unplayed;

    /// <summary>Moves the body fully where it is seen well, a few times a second far away, and not at all out of the picture.</summary>
    private void KeepRate()
    {
        if (_clips == null || _config == null || Figure is not { } figure)
        {
            return;
        }

        bool isNear = figure.SeenFrom < (figure.IsSeen ? _config.farAnimationDistance : ShadowDistance);
        if (isNear || _config.lod2AnimationFramesPerSecond <= 0f)
        {
            _clips.IsPaused = false;
            _unplayed = 0f;
            return;
        }

        _clips.IsPaused = true;
        _unplayed = figure.IsSeen ? _unplayed + Time.FrameTime : 0f;
        if (_unplayed * _config.lod2AnimationFramesPerSecond >= 1f)
        {
            _clips.IsPaused = false;
            _clips.Advance(_unplayed);
            _clips.IsPaused = true;
            _unplayed = 0f;
        }
    }
}
