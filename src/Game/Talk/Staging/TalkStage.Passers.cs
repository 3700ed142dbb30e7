using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Social;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Talk.Staging;

/// <content>The street goes on behind those who talk, but not between them.</content>
public sealed partial class TalkStage
{
    /// <summary>So far behind the last shown face somebody still seems to stand beside it.</summary>
    private const float BehindFaces = 2.5f;

    private const float Shoulders = 0.35f, Breast = 1.3f;

    private readonly List<AmbientNPC> _passers = [];

    /// <summary>Who would look over their shoulders into the lens.</summary>
    private readonly List<Attention> _curious = [];

    /// <summary>Whoever only happens to be there minds his own business until the talk is over.</summary>
    private void TurnEyesAway()
    {
        _passers.Clear();
        World.FindAll(_passers);
        foreach (AmbientNPC passer in _passers)
        {
            if (passer.Get<Attention>() is { Enabled: true } eyes && !_actors.Exists(actor => actor.Object == passer.Object))
            {
                eyes.Enabled = false;
                _curious.Add(eyes);
            }
        }
    }

    private void LetEyesWander()
    {
        foreach (Attention eyes in _curious)
        {
            if (!eyes.IsDestroyed)
            {
                eyes.Enabled = true;
            }
        }

        _curious.Clear();
        _speech.OnStage = null;
    }

    /// <summary>Whether somebody may have gone on when the next picture is shown. Who sits or sells there stays: his place would be empty.</summary>
    private bool MayGoOn(PersonFigure figure) =>
        _talk?.Kind == TalkKind.Scene && figure.GetAbove<AmbientNPC>(true) is { CurrentState: not AmbientNPCState.Sit, PinnedAnchor: not PoseAnchor { isStall: true } };

    /// <summary>
    /// Whoever would stand between the shown faces, before them or like a second head beside them has gone on until the talk is
    /// over; so has whoever would walk there while the picture is seen.
    /// </summary>
    private void SendPassersOn(List<StageActor> shown)
    {
        const float Beside = 0.45f, LongPicture = 7f, Towards = 0.2f, FromAfar = 14f;
        float left = float.MaxValue, right = float.MinValue, nearest = float.MaxValue, farthest = 0f;
        Transform lens = _camera.Transform;
        foreach (StageActor actor in shown)
        {
            Vector3 face = lens.PointToLocal(actor.Eyes);
            if (face.Z > 0f)
            {
                (left, right) = (MathF.Min(left, (face.X - Beside) / face.Z), MathF.Max(right, (face.X + Beside) / face.Z));
                (nearest, farthest) = (MathF.Min(nearest, face.Z), MathF.Max(farthest, face.Z));
            }
        }

        // From so far away, or with nobody before the lens, the street is what one sees.
        if (farthest == 0f || nearest > FromAfar)
        {
            return;
        }

        _passers.Clear();
        World.FindAll(_passers);
        foreach (AmbientNPC passer in _passers)
        {
            Vector3 seen = lens.PointToLocal(passer.Transform.Position + Vector3.UnitY * Breast);
            bool isBetween = seen.Z < farthest + BehindFaces && (seen.X + Shoulders) / seen.Z > left && (seen.X - Shoulders) / seen.Z < right;
            bool isComing = passer.CurrentState == AmbientNPCState.Walking
                && (seen.Z < farthest + BehindFaces || (seen.Z < farthest + LongPicture && Vector3.Dot(passer.Transform.Forward, lens.Forward) < -Towards));
            if (seen.Z > 0f && (isBetween || isComing || seen.Z < nearest) && passer.Figure is { Enabled: true } figure && MayGoOn(figure))
            {
                HidePerson(passer.Object);
            }
        }
    }

    /// <summary>In a view of a thing nobody sits whose head the rim takes off.</summary>
    private void HideHeadless()
    {
        const float Near = 3f, Lap = 0.6f, Round = 0.12f;
        Transform lens = _camera.Transform;
        _passers.Clear();
        World.FindAll(_passers);
        foreach (AmbientNPC passer in _passers)
        {
            Vector3 lap = lens.PointToLocal(passer.Transform.Position + Vector3.UnitY * Lap);
            if (lap.Z is > 0f and < Near && MathF.Abs(lap.X) < lap.Z * HalfWide + Shoulders && passer.Figure is { Enabled: true, Player: { } body }
                && lens.PointToLocal(body.SocketOf(Bone.Head).Transform.Position) is var head && (head.Y + Round > head.Z * HalfHigh || MathF.Abs(head.X) + Round > head.Z * HalfWide))
            {
                HidePerson(passer.Object);
            }
        }
    }

    /// <summary>Whoever walks outside the picture, no farther than those who talk, never comes into it.</summary>
    private void KeepPassersOut()
    {
        const float BehindLens = 4f;

        // A picture that was made by hand shows everybody, unless it looks out over the town.
        List<StageActor> shown = _view != null ? _actors : _shown;
        if (!IsOn || shown.Count == 0 || (_view != null && !_viewShowsSet))
        {
            return;
        }

        Transform lens = _camera.Transform;
        float farthest = 0f;
        foreach (StageActor actor in shown)
        {
            farthest = actor.IsDestroyed ? farthest : MathF.Max(farthest, lens.PointToLocal(actor.Eyes).Z);
        }

        float slope = HalfWide;
        _passers.Clear();
        World.FindAll(_passers);
        foreach (AmbientNPC passer in _passers)
        {
            Vector3 seen = lens.PointToLocal(passer.Transform.Position + Vector3.UnitY * Breast);
            bool isOutside = MathF.Abs(seen.X) - Shoulders > seen.Z * slope;
            if (isOutside && seen.Z > -BehindLens && seen.Z < farthest + BehindFaces && passer is { CurrentState: AmbientNPCState.Walking, Figure: { Enabled: true } figure } && MayGoOn(figure))
            {
                HidePerson(passer.Object);
            }
        }
    }
}
