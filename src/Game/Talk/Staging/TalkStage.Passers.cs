using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Talk.Staging;

/// <content>The street goes on behind those who talk, but not between them.</content>
public sealed partial class TalkStage
{
    private readonly List<AmbientNPC> _passers = [];

    /// <summary>Whether somebody may have gone on when the next picture is shown. Who sits or sells there stays: his place would be empty.</summary>
    private bool MayGoOn(PersonFigure figure) =>
        _talk?.Kind == TalkKind.Scene && figure.GetAbove<AmbientNPC>(true) is { CurrentState: not AmbientNPCState.Sit, PinnedAnchor: not PoseAnchor { isStall: true } };

    /// <summary>Whoever would stand between the shown faces, before them or like a second head beside them has gone on until the talk is over.</summary>
    private void SendPassersOn()
    {
        const float Behind = 2.5f, Shoulders = 0.35f, Beside = 0.45f, Breast = 1.3f;
        float left = float.MaxValue, right = float.MinValue, nearest = float.MaxValue, farthest = 0f;
        Transform lens = _camera.Transform;
        foreach (StageActor actor in _shown)
        {
            Vector3 face = lens.PointToLocal(actor.Eyes);
            if (face.Z > 0f)
            {
                (left, right) = (MathF.Min(left, (face.X - Beside) / face.Z), MathF.Max(right, (face.X + Beside) / face.Z));
                (nearest, farthest) = (MathF.Min(nearest, face.Z), MathF.Max(farthest, face.Z));
            }
        }

        _passers.Clear();
        World.FindAll(_passers);
        foreach (AmbientNPC passer in _passers)
        {
            Vector3 seen = lens.PointToLocal(passer.Transform.Position + Vector3.UnitY * Breast);
            bool isBetween = seen.Z < farthest + Behind && (seen.X + Shoulders) / seen.Z > left && (seen.X - Shoulders) / seen.Z < right;
            if (seen.Z > 0f && (isBetween || seen.Z < nearest) && passer.Figure is { Enabled: true } figure && MayGoOn(figure))
            {
                HidePerson(passer.Object);
            }
        }
    }
}
