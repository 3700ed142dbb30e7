using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>With each phase he leaps a step higher, where a podium is near. Then he comes down again, and it goes on.</summary>
public sealed class StandsHigher : Component
{
    private const float Farthest = 9f, Pace = 9f, Rise = 0.8f;

    protected override void OnStart() => Get<BossPatternController>()!.OnPhaseTransition += Leap;

    private void Leap(int phase)
    {
        PodiumSteps? podium = World.Find<PodiumSteps>();
        if (podium is { steps.Count: > 0 } && Vector3.Distance(podium.Transform.Position, Transform.Position) < Farthest)
        {
            Run(Leap(podium.Transform.PointToWorld(podium.steps[Math.Clamp(phase - 1, 0, podium.steps.Count - 1)])));
        }
    }

    private IEnumerator Leap(Vector3 goal)
    {
        Vector3 from = Transform.Position;
        float seconds = MathF.Max(0.35f, Vector3.Distance(from, goal) / Pace);
        CharacterBody body = Get<CharacterBody>()!;
        body.Enabled = false;
        for (float passed = 0f; passed < seconds; passed += Time.FrameTime)
        {
            float share = passed / seconds;
            Transform.Position = Vector3.Lerp(from, goal, share) + Vector3.UnitY * (Rise * 4f * share * (1f - share));
            yield return null;
        }

        Transform.Position = goal;
        body.Enabled = true;
    }
}
