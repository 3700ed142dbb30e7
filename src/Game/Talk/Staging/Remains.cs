using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Talk.Staging;

/// <summary>Somebody who came for a talk doesn't dissolve into air with its last word: he stands there until nobody looks.</summary>
public sealed class Remains : Component
{
    private const double BetweenLooks = 0.2;

    /// <summary>Farther than this from the player nobody misses him, and whoever comes so near to him has his place.</summary>
    private const float Farthest = 16f, Elbow = 1f;

    private const float FadeSeconds = 0.35f;

    /// <summary>Bodies that several people in the town have.</summary>
    private const string Anybody = "townsfolk";

    [Inject] private Sight _sight = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private IPlayerService _players = null!;

    private readonly List<PersonFigure> _figures = [];
    private double _looksAt;
    private bool _goes;

    public PersonFigure Figure { get; set; } = null!;

    /// <summary>Whether he is really somewhere else now, or somebody needs his place.</summary>
    internal static bool IsReplaced(PersonFigure figure, List<PersonFigure> all)
    {
        Vector3 place = figure.Transform.Position;
        foreach (PersonFigure other in all)
        {
            if (other.Player != figure.Player && other.IsActiveAndEnabled && ((other.Person == figure.Person && !figure.Person.StartsWith(Anybody, StringComparison.Ordinal)) || Vector3.DistanceSquared(other.Transform.Position, place) < Elbow * Elbow))
            {
                return true;
            }
        }

        return false;
    }

    protected override void OnFrame()
    {
        if (_goes)
        {
            Figure.Presence -= Time.FrameTime / FadeSeconds;
        }

        if (Figure.Presence <= 0f || _game.IsLoading || _notices.Running != null)
        {
            Object.Destroy();
            return;
        }

        if (Time.Now < _looksAt)
        {
            return;
        }

        _looksAt = Time.Now + BetweenLooks;
        if (_players.PlayerTransform is not { } player || Vector3.Distance(player.Position, Transform.Position) > Farthest || !_sight.Sees(Transform.Position))
        {
            Object.Destroy();
            return;
        }

        _figures.Clear();
        World.FindAll(_figures);
        _goes |= IsReplaced(Figure, _figures);
    }
}
