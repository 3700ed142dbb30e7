/*
 * Sends a leader to the podium when his phase changes. OnPhaseTransition starts a routine that
 * waits until his body is free, finds a path to the foot of the podium, moves him along it by
 * hand, lets BossAI fly him onto the step and has him roar there. It needs BossAI and
 * BossPatternController on the same object.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>With each phase he runs back to his podium, where one is near, and leaps a step higher. Then he comes down again, and it goes on.</summary>
public sealed class StandsHigher : Component
{
    private const string Runs = "run", Roars = "rage_roar";

    /// <summary>How far he runs for it, how fast, and how high he leaps.</summary>
    private const float FarthestMetres = 40f, MetresPerSecond = 9.5f, RiseMetres = 0.8f;
    private const float LeapSeconds = 0.4f, StandsSeconds = 1.8f;

    private const float GroundSearch = 2.5f, InFront = 1.5f;

    private readonly NavigationPath _path = new();
    private BossAI _boss = null!;

    protected override void OnWake() => _boss = Get<BossAI>()!;

    protected override void OnStart() => Get<BossPatternController>()!.OnPhaseTransition += Climb;

    private void Climb(int phase)
    {
        if (World.Find<PodiumSteps>() is { steps.Count: > 0 } podium)
        {
            // Phases count from 1, steps from 0, and later phases stay on the last step: with
            // three steps, phase 2 takes index 1 and phase 5 takes index 2.
            Run(Climb(podium, podium.steps[Math.Clamp(phase - 1, 0, podium.steps.Count - 1)]));
        }
    }

    private IEnumerator Climb(PodiumSteps podium, Vector3 step)
    {
        // Whoever is being hit comes to himself first.
        yield return Wait.Until(() => _boss.Body.IsFree);
        // Both ends are moved onto the navigation mesh first, the goal lying 1.5 m beyond the
        // lowest step. Giving up here leaves him untouched, since nothing has been switched off
        // yet.
        if (!Host.Navigation.Nearest(Transform.Position, GroundSearch, out Vector3 from)
            || !Host.Navigation.Nearest(podium.Transform.PointToWorld(new Vector3(0f, 0f, podium.steps[0].Z + InFront)), GroundSearch, out Vector3 foot)
            || !Host.Navigation.FindPath(from, foot, _path) || _path.Length > FarthestMetres)
        {
            yield break;
        }

        CharacterBody body = Get<CharacterBody>()!;
        // Off while his place is set by hand; each way through the rest of the routine must reach
        // the line that switches it on again.
        body.Enabled = false;
        // Covers run, leap and stand: 19 m of path gives 2 + 0.4 + 1.8 = 4.2 seconds.
        _boss.Perform(Runs, (_path.Length / MetresPerSecond) + LeapSeconds + StandsSeconds);
        foreach (Vector3 corner in _path.Corners)
        {
            while (Transform.Position != corner && _boss.Body.IsFree)
            {
                Vector3 way = corner - Transform.Position;
                float pace = MetresPerSecond * Time.FrameTime;
                // The last stride lands exactly on the corner, or the loop's comparison would
                // never end. Within 10 cm he keeps his rotation, as so short a way gives no steady
                // direction.
                Transform.Place(way.Length() <= pace ? corner : Transform.Position + (Maths.Normalize(way) * pace), way.LengthSquared() > 0.01f ? Maths.Look(Maths.Level(way)) : Transform.Rotation);
                yield return null;
            }
        }

        Vector3 goal = podium.Transform.PointToWorld(step);
        IEnumerator flight = _boss.Fly(goal, LeapSeconds, RiseMetres);
        while (flight.MoveNext())
        {
            yield return flight.Current;
        }

        // Only if nothing has hold of him after the flight is he set exactly on the step and
        // turned with the podium.
        if (_boss.Body.IsFree)
        {
            Transform.Place(goal, Maths.Turn(podium.Transform.Yaw));
            _boss.Perform(Roars, StandsSeconds);
        }

        body.Enabled = true;
    }
}
