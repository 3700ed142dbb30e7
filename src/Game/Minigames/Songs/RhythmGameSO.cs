using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Game.Minigames.Songs;

/// <summary>A song to play along with. Its notes are found in its sound, so nobody has to write them.</summary>
public sealed class RhythmGameSO : Asset
{
    public string displayName = "";
    public SoundClip? song;

    /// <summary>The beat by which the rug moves.</summary>
    public float beatsPerMinute = 90f;
    public int laneCount = 4;

    /// <summary>Seconds on the way to the line.</summary>
    public float approachTime = 1.6f;
    public float noteTimeOffset;
    public float perfectWindow = 0.045f;

    /// <summary>How early and how late a stroke still takes a note.</summary>
    public float missGraceTime = 0.18f;

    /// <summary>For so long a drum is deaf after a stroke into nothing.</summary>
    public float deafTime = 0.5f;

    /// <summary>How its notes are found: see <see cref="RhythmBeatmapGenerator"/>.</summary>
    public int fftSize = 1024;
    public float onsetSensitivity = 1.5f;
    public float minNoteGapPerLane = 0.14f;
    public float minNoteGap = 0.3f;
    public float thresholdWindowSec = 0.2f;
    public float startPadding = 0.5f;
    public float endPadding = 0.5f;

    /// <summary>What makes a note a held one.</summary>
    public bool enableHoldNotes = true;
    public float holdActivationGap = 1.2f;
    public float minHoldDuration = 0.5f;
    public float maxHoldDuration = 1.5f;
    public float holdReleaseMargin = 0.4f;
    public float minGapBetweenHolds = 5f;
    public float holdReleaseGrace = 0.15f;

    public int perfectScore = 100;
    public int goodScore = 50;
    public float comboBonusPerHit = 0.02f;
    public float maxComboMultiplier = 4f;

    /// <summary>The recording's own name, by which quests may ask for it and Maya knows it.</summary>
    public string SongId => song?.Name[(song.Name.LastIndexOf('/') + 1)..] ?? "";

    public string Title => displayName.Length > 0 ? displayName : SongId;
}
