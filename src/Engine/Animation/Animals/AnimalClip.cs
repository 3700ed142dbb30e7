using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Animation.Animals;

/// <summary>A movement of anything with four legs, or with two and wings. It never changes and is shared by all.</summary>
public sealed class AnimalClip
{
    internal const float FrameRate = 60f;

    private readonly AnimalStance[] _frames;

    internal AnimalClip(string name, float length, bool isLooping, float travel, bool hasWings, AnimalStance[] frames)
    {
        (Name, Length, IsLooping, Travel, HasWings) = (name, length, isLooping, travel, hasWings);
        _frames = frames;
    }

    public string Name { get; }

    /// <summary>In seconds.</summary>
    public float Length { get; }

    public bool IsLooping { get; }

    /// <summary>How far one pass of a loop carries the body, in heights of its hips.</summary>
    public float Travel { get; }

    /// <summary>Whether the fore legs are wings.</summary>
    public bool HasWings { get; }

    /// <summary>Whether the eyes stay closed.</summary>
    public bool IsAsleep { get; internal init; }

    /// <summary>The matrices of all bones of an animal at a moment of this clip.</summary>
    /// <param name="body">The ground under it, with the way it faces.</param>
    public void WriteBones(PersonModel model, float time, in Matrix4x4 body, Span<Matrix4x4> bones)
    {
        Sample(time, out AnimalStance stance);
        AnimalSolver.Solve(stance, model.Joints, HasWings, bones);
        Matrix4x4 scaled = Matrix4x4.CreateScale(model.Scale) * body;
        for (int i = 0; i < bones.Length; i++)
        {
            bones[i] *= scaled;
        }
    }

    internal void Sample(float time, out AnimalStance stance)
    {
        float at = (IsLooping ? time - MathF.Floor(time / Length) * Length : Math.Clamp(time, 0f, Length)) / Length * (_frames.Length - 1);
        int frame = Math.Min((int)at, _frames.Length - 2);
        stance = _frames[frame];
        stance.MoveTo(_frames[frame + 1], at - frame);
    }
}
