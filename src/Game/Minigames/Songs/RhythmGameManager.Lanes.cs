using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;

namespace Corvane.Game.Minigames.Songs;

/// <summary>Where the notes are: on lanes that come towards the player, narrow and slow above, wide and quick below.</summary>
public sealed partial class RhythmGameManager
{
    private const int MostLanes = 4;

    [MustBeSet] public Template? noteTemplate;
    [MustBeSet] public Rectangle? notesLayer;

    public Color[] laneColors = [new(1f, 0.3f, 0.42f), new(1f, 0.76f, 0.1f), new(0.22f, 0.88f, 0.63f), new(0.36f, 0.55f, 1f)];

    /// <summary>Their middles where notes appear and where they are struck, as shares of the layer's width from its own middle.</summary>
    public float[] laneTopXNorm = [-0.092f, -0.031f, 0.031f, 0.092f];
    public float[] laneBottomXNorm = [-0.185f, -0.062f, 0.062f, 0.185f];

    /// <summary>The heights of both lines, as shares of the layer's height, and how large notes are there.</summary>
    public float spawnYNorm = 0.985f;
    public float hitYNorm = 0.21f;
    public float topScale = 0.28f;
    public float bottomScale = 0.55f;
    public float perspectiveExponent = 1.3f;

    private readonly Stack<RhythmNote> _pool = new();

    public int LaneCount => Math.Min(laneTopXNorm.Length, MostLanes);

    /// <summary>A place on a lane, from the middle of the layer's lower edge, and the size of things there.</summary>
    /// <param name="lane">Halves lie between two lanes.</param>
    /// <param name="progress">0 where notes appear, 1 on the line.</param>
    public (Vector2 Place, float Scale) PerspPoint(float lane, float progress)
    {
        float way = progress >= 0f ? MathF.Pow(progress, perspectiveExponent) : progress;
        Vector3 top = new(Between(laneTopXNorm, lane), spawnYNorm, topScale), bottom = new(Between(laneBottomXNorm, lane), hitYNorm, bottomScale);

        // Whatever passes the line goes on as before.
        Vector3 at = top + (bottom - top) * way;
        return (new Vector2(at.X, at.Y) * notesLayer!.Size, at.Z);
    }

    /// <summary>How far something is that is due at a time of the song.</summary>
    public float ProgressOf(float time) => 1f - (time - SongTime) / Config!.approachTime;

    /// <summary>The middle of a lane, or a place beside it.</summary>
    private static float Between(float[] lanes, float lane)
    {
        int from = Math.Clamp((int)MathF.Floor(lane), 0, lanes.Length - 2);
        return lanes[from] + (lanes[from + 1] - lanes[from]) * (lane - from);
    }

    private void MoveNotes(float now)
    {
        for (int i = _active.Count - 1; i >= 0; i--)
        {
            RhythmNote note = _active[i];
            if (note.Consumed)
            {
                _active.RemoveAt(i);
            }
            else if (note.IsHolding)
            {
                note.SetHoldFill(1f - (now - note.HoldStartTime) / note.HoldDuration);
                if (now - note.HoldStartTime >= note.HoldDuration)
                {
                    CompleteHold(note);
                }
            }
            else
            {
                (Vector2 place, float scale) = PerspPoint(note.Lane, ProgressOf(note.TargetTime));
                note.SetPlacement(place, scale);
                if (note.HoldDuration > 0f)
                {
                    (Vector2 tip, float tipScale) = PerspPoint(note.Lane, ProgressOf(note.TargetTime + note.HoldDuration));
                    note.SetHoldBar(tip, tipScale);
                }

                if (now > note.TargetTime + Config!.missGraceTime)
                {
                    Miss(note);
                }
            }
        }
    }

    private RhythmNote GetNote()
    {
        while (_pool.TryPop(out RhythmNote? free))
        {
            if (free.IsAlive())
            {
                free.Object.SetActive(true);
                return free;
            }
        }

        RhythmNote made = World.Copy(noteTemplate!, notesLayer, active: true).Get<RhythmNote>()!;
        made.Despawned = ReturnNoteToPool;
        made.Rectangle.Pivot = new Vector2(0.5f);
        made.Rectangle.AnchorMin = made.Rectangle.AnchorMax = new Vector2(0.5f, 0f);
        return made;
    }

    private void ReturnNoteToPool(RhythmNote note)
    {
        note.Object.SetActive(false);
        _pool.Push(note);
    }
}
