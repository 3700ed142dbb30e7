/*
 * Moves the main camera to a place behind and above a focus and later back, blending each way. A
 * push stores the present pose on a stack and a pop blends to the newest one, so nested calls
 * unwind in reverse order. Both share one running blend, and CameraBrain rests until the stack is
 * empty again.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;

namespace Corvane.Game.Cameras;

/// <summary>Frames somebody from behind and remembers each pose it left, so that calls may nest.</summary>
public sealed class CameraService(Host host) : ICameraService
{
    private const float LerpDuration = 0.3f, Behind = 5f, Above = 2f;

    private readonly Stack<CameraSnapshot> _stack = new();
    private Routine? _activeLerp;

    private readonly record struct CameraSnapshot(Vector3 Position, Quaternion Rotation);

    public void PushCombatMode(Transform? focus)
    {
        if (focus == null || host.Cameras.Main is not { } camera)
        {
            return;
        }

        // As long as anything is on the stack, the shots of the game rest.
        camera.Get<CameraBrain>()?.Rest(this);
        // Taken before the move starts; during a running blend this is the pose in between, not
        // that blend's goal.
        _stack.Push(new CameraSnapshot(camera.Transform.Position, camera.Transform.Rotation));
        Vector3 place = focus.Position - focus.Forward * Behind + Vector3.UnitY * Above;
        GoTo(camera, place, Maths.Look(focus.Position - place));
    }

    public void PopCombatMode()
    {
        // With nothing stored or no main camera the stack stays as it is.
        if (_stack.Count == 0 || host.Cameras.Main is not { } camera)
        {
            return;
        }

        CameraSnapshot back = _stack.Pop();
        GoTo(camera, back.Position, back.Rotation);
        if (_stack.Count == 0)
        {
            camera.Get<CameraBrain>()?.Wake(this);
        }
    }

    private void GoTo(SceneCamera camera, Vector3 place, Quaternion rotation)
    {
        // Two blends would both place the camera each frame; the new one sets out from wherever
        // the old one left it.
        _activeLerp?.Stop();
        _activeLerp = host.Routines.Run(camera, Blend(camera.Transform, place, rotation));
    }

    private IEnumerator Blend(Transform camera, Vector3 place, Quaternion rotation)
    {
        (Vector3 fromPlace, Quaternion fromRotation) = (camera.Position, camera.Rotation);
        for (float t = 0f; t < LerpDuration;)
        {
            // Unscaled time keeps the blend at 0.3 seconds whatever the game's time scale.
            t += host.Time.UnscaledFrameTime;
            float share = Maths.SmoothStep(0f, LerpDuration, t);
            camera.Place(Vector3.Lerp(fromPlace, place, share), Quaternion.Slerp(fromRotation, rotation, share));
            yield return null;
        }

        camera.Place(place, rotation);
    }
}
