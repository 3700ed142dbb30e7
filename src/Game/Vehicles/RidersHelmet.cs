using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Vehicles;

/// <summary>What a rider wears: one stiff piece on his head that leans with him. It goes with the vehicle under him.</summary>
public sealed class RidersHelmet : Component
{
    /// <summary>Helmets are drawn for a head that is a little smaller, and hangs a little higher on its joint.</summary>
    private const float Size = 1.046f, Lower = 0.0045f;

    private ClipPlayer _clips = null!;
    private CharacterSkin? _skin;
    private PersonFigure? _rider;
    private MeshRenderer _shell = null!;

    /// <param name="model">The vehicle as it is drawn, which leans.</param>
    internal static void PutOn(MotorcycleDataSO vehicle, ClipPlayer clips, SceneObject model)
    {
        if (vehicle.helmet.Length == 0)
        {
            return;
        }

        SceneObject made = model.World.Create("Helmet", model.Transform, active: false);
        RidersHelmet helmet = made.Add<RidersHelmet>();
        (helmet._shell, helmet._rider) = (made.Add<MeshRenderer>(), clips.Object.GetBelow<PersonFigure>(true));
        helmet._shell.Meshes = [vehicle.helmet];
        (helmet._clips, helmet._skin) = (clips, clips.Object.GetBelow<CharacterSkin>());
        helmet._skin?.HasHelmet = true;
        made.Transform.LocalScale = new Vector3(Size);
        made.SetActive(true);
    }

    /// <summary>He is posed upright, and drawn turned with his vehicle.</summary>
    protected override void OnLateFrame()
    {
        // A scene may show the motorcycle without him.
        _shell.Enabled = _rider is not { Enabled: false };
        Transform body = _clips.Transform, head = _clips.SocketOf(Bone.Head).Transform;
        (Transform.LocalPosition, Transform.LocalRotation) = (body.PointToLocal(head.PointToWorld(-Vector3.UnitY * Lower)), Quaternion.Conjugate(body.Rotation) * head.Rotation);
    }

    protected override void OnDestroy()
    {
        if (_skin.IsAlive())
        {
            _skin.HasHelmet = false;
        }
    }
}
