/*
 * Keeps the town's effects playing around the camera. At each look OnFrame first stops what is
 * over, out of its hours or too far off, which frees places for the second pass to start due ones
 * near by. What starts goes into _playing, from which StopAll ends it in rooms and on disable.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Effects;
using Corvane.Game.Core;

namespace Corvane.Game.Town;

/// <summary>Lets leaves fall from the trees near by, grills smoke and fireflies wander: the town is never quite still.</summary>
public sealed class TownAir : Component
{
    /// <summary>
    /// Starting within 26 but stopping only beyond 34 keeps an effect from flickering on and off
    /// when the camera lingers at the limit.
    /// </summary>
    private const float Near = 26f, Far = 34f;
    private const double SecondsBetweenLooks = 0.5;

    /// <summary>How many of a kind are seen at once.</summary>
    private const int MostOfAKind = 4;

    [Inject] private TownScenes _town = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private GameManager _game = null!;

    private readonly List<(TownPlaces.Breath Breath, Effect Effect)> _playing = [];
    /// <summary>
    /// Distance is squared, which sorts the same and saves the root.
    /// </summary>
    private readonly List<(float Distance, TownPlaces.Breath Breath)> _near = [];
    private double _nextLook;

    protected override void OnFrame()
    {
        if (Time.Now < _nextLook || Host.Cameras.Main is not { } camera)
        {
            return;
        }

        _nextLook = Time.Now + SecondsBetweenLooks;
        if (_town.DoorTo(_game.CurrentScene?.sceneName) != null)
        {
            // Rooms lie where there is no town, but not all of them far enough from its trees.
            StopAll();
            return;
        }

        Vector3 eye = camera.View.Position;
        float hour = _time.CurrentTime;
        // Backwards, because RemoveAt moves later entries down.
        for (int i = _playing.Count - 1; i >= 0; i--)
        {
            (TownPlaces.Breath breath, Effect effect) = _playing[i];
            if (effect.IsOver || !IsDue(breath, hour) || Vector3.DistanceSquared(breath.position, eye) > Far * Far)
            {
                effect.Stop();
                _playing.RemoveAt(i);
            }
        }

        _near.Clear();
        foreach (TownPlaces.Breath breath in _town.Places.breaths)
        {
            float distance = Vector3.DistanceSquared(breath.position, eye);
            if (distance < Near * Near && IsDue(breath, hour))
            {
                _near.Add((distance, breath));
            }
        }

        // Nearest first, so that free places under MostOfAKind go to the closest.
        _near.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        foreach ((float _, TownPlaces.Breath breath) in _near)
        {
            // An effect that doesn't start isn't recorded, so the next look may try it again.
            if (CountOf(breath) < MostOfAKind && Host.Effects.Play(breath.effect, breath.position, Vector3.UnitZ) is { } effect)
            {
                _playing.Add((breath, effect));
            }
        }
    }

    protected override void OnDisable() => StopAll();

    private void StopAll()
    {
        _playing.ForEach(static playing => playing.Effect.Stop());
        _playing.Clear();
    }

    /// <summary>
    /// Hours may run past midnight: from 18 until 5, both 23 and 3 are due, 12 is not. The end is
    /// excluded, so equal hours are never due.
    /// </summary>
    private static bool IsDue(TownPlaces.Breath breath, float hour) =>
        breath.from <= breath.until ? hour >= breath.from && hour < breath.until : hour >= breath.from || hour < breath.until;

    /// <summary>How many like it play already; many where it plays itself.</summary>
    private int CountOf(TownPlaces.Breath breath)
    {
        int count = 0;
        foreach ((TownPlaces.Breath other, Effect _) in _playing)
        {
            // The same Breath object counts as four, which alone reaches the limit and prevents a
            // second start.
            count += other == breath ? MostOfAKind : other.effect == breath.effect ? 1 : 0;
        }

        return count;
    }
}
