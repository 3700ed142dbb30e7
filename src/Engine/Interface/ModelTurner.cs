using System.Numerics;

namespace Corvane.Engine.Interface;

/// <summary>Lets the player turn the model that a picture shows: by dragging over it, or with the right stick.</summary>
public sealed class ModelTurner : Component, IPointerDrag, IScrolledByStick
{
    private const float DegreesForUnit = 0.4f;
    private const float DegreesForSecond = 180f;

    public Transform? Model { get; set; }

    public void OnPointerDrag(PointerEvent pointer) => Turn(-pointer.Movement.X * DegreesForUnit);

    public void OnStick(Vector2 tilt) => Turn(-tilt.X * DegreesForSecond);

    private void Turn(float degrees)
    {
        if (Model != null)
        {
            Model.LocalRotation = Maths.Turn(degrees) * Model.LocalRotation;
        }
    }
}
