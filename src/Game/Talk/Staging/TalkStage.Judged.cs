using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Talk.Staging;

/// <content>What would spoil a picture, also one whose place was chosen by hand: for whoever looks through all talks.</content>
public sealed partial class TalkStage
{
    /// <summary>Whether one face or two fill the picture.</summary>
    public bool IsClose => IsOn && (_view == null ? Picture is "over" or "single" or "close" or "near" or "answers" or "two" or "both" or "alone" : _actors.Exists(actor => IsSeen(actor) && !IsFar(actor)));

    /// <summary>Whether whoever speaks can't be found in a picture that was chosen by hand.</summary>
    public bool ViewMissesSpeaker => IsOn && _view != null && _viewShowsSet && _row is { Kind: TalkRowKind.Say } row && ActorOf(row.Who) is { } speaker && !IsSeen(speaker, true);

    /// <summary>Whether a talk that has a place of its own is held somewhere else.</summary>
    public bool LacksSet => IsOn && _talk!.Set != null && _set == null;

    /// <summary>The share of the picture above the words that one plain near surface takes: a wall, a shutter, the side of a bus.</summary>
    public float LargestWall()
    {
        const int Columns = 16, Rows = 8, Solid = Layers.Cover | (1 << Layers.Fence) | (1 << Layers.Prop);
        const float Behind = 4.5f, Flat = 0.7f, Low = -0.55f;
        var sides = new PlainSides(stackalloc (Vector3, float, int)[Columns * Rows]);
        Transform lens = _camera.Transform;
        float near = Farthest() + Behind;
        for (int row = 0; row < Rows; row++)
        {
            for (int column = 0; column < Columns; column++)
            {
                float x = (column + 0.5f) / Columns * 2f - 1f, y = Low + (row + 0.5f) / Rows * (1f - Low);
                Vector3 way = Maths.Normalize(Vector3.Transform(new Vector3(x * HalfWide, y * HalfHigh, 1f), lens.Rotation));
                if (Host.Physics.Ray(lens.Position, way, near, Solid, out Hit hit) && MathF.Abs(hit.Normal.Y) <= Flat && !_actors.Exists(actor => IsOf(actor, lens.Position, way, hit.Distance)))
                {
                    sides.Add(hit);
                }
            }
        }

        return sides.Largest / (float)(Columns * Rows);
    }

    /// <summary>Whether somebody stands before what one would see there.</summary>
    private static bool IsOf(StageActor actor, Vector3 lens, Vector3 way, float length)
    {
        const float Head = 0.15f, Trunk = 0.26f, Shoulders = 0.3f;
        Vector3 eyes = actor.Eyes - lens;
        float along = Vector3.Dot(eyes, way);
        Vector3 off = way * along - eyes;
        return along > 0f && along < length && actor.Figure.Presence > 0f && (off.Length() < Head || (off.Y < -Shoulders && Maths.Level(off).Length() < Trunk));
    }

    /// <summary>Whose face, that would be in the picture, somebody else's head or trunk covers.</summary>
    public string? WhoIsCovered()
    {
        const float Head = 0.15f, Trunk = 0.22f;
        Vector3 lens = _camera.Transform.Position;
        foreach (StageActor actor in _actors)
        {
            if (!IsSeen(actor))
            {
                continue;
            }

            Vector3 way = actor.Eyes - lens;
            float length = way.Length();
            way /= length;
            foreach (StageActor other in _actors)
            {
                if (other != actor && other.Figure.Presence > 0f && (IsBefore(other.Eyes, Head) || IsBefore(other.Chest, Trunk)))
                {
                    return actor.Person;
                }
            }

            bool IsBefore(Vector3 point, float radius)
            {
                float along = Vector3.Dot(point - lens, way);
                return along > 0f && along < length - 0.1f && Vector3.Distance(point, lens + way * along) < radius;
            }
        }

        return null;
    }
}
