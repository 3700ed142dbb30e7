/*
 * Turns two scene objects to face each other in a single step. Execute hands both to the static
 * Face, which other steps may call without running the action, and fails if Face returns false.
 */
using Corvane.Engine;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Turns two people to each other, at once.</summary>
public sealed class FaceCharactersAction : ActionTask
{
    /// <summary>
    /// Compared with a squared length, so it stands for a horizontal distance of 0.01.
    /// </summary>
    private const float TooNear = 1e-4f;

    public SceneObject? characterA;
    public SceneObject? characterB;

    public override string Summary => $"{characterA?.Name ?? "Character A"} ↔ {characterB?.Name ?? "Character B"}";

    protected override void Execute()
    {
        if (!Face(characterA, characterB))
        {
            Fail("Two distinct characters at different horizontal positions are required.");
            return;
        }

        EndAction();
    }

    internal static bool Face(SceneObject? one, SceneObject? other)
    {
        // The tests run left to right: positions are read only once both objects are known to
        // exist, and way is set whenever this condition is false. Nobody is turned on failure.
        if (one == null || other == null || one == other || Maths.Level(other.Transform.Position - one.Transform.Position) is var way && way.LengthSquared() <= TooNear)
        {
            return false;
        }

        one.Transform.Rotation = Maths.Look(way);
        other.Transform.Rotation = Maths.Look(-way);
        return true;
    }
}
