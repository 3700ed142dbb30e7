using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Washing;

/// <content>What wants light instead of a brush: wherever the lamp rests for a moment, something shows.</content>
public sealed partial class Scrubbing
{
    /// <summary>So small a stroke is a place.</summary>
    private const float Spot = 0.01f;

    /// <summary>So many times as wide as high a picture is at least.</summary>
    private const float NarrowestPicture = 4f / 3f;

    /// <summary>The seconds for which the light has to rest on a place. With 0 he scrubs.</summary>
    public float shinesFor;
    public string lamp = "lamp";

    /// <summary>Whether somebody has it in his hand afterwards: then the board on which it hung doesn't stand before anybody's face.</summary>
    public bool isTakenAlong;

    /// <summary>What its light looks like, as an effect.</summary>
    public string glow = "";

    private HeldThing? _lamp;

    public bool Shines => shinesFor > 0f;

    private bool CountsPlaces => Shines && coat!.inTurn;

    /// <summary>The part of the field that is seen in every window: a light that has left the picture is lost.</summary>
    private (Vector2 Least, Vector2 Most) InPicture
    {
        get
        {
            float high = Vector3.Distance(eye, target) * MathF.Tan(fieldOfView * Maths.DegreesToRadians * 0.5f);
            Vector2 middle = Flat(target), seen = new Vector2(high * NarrowestPicture - radius, high - radius);
            return (Vector2.Max(new Vector2(-this.field.X, Lowest), middle - seen), Vector2.Min(this.field, middle + seen));
        }
    }

    private void TakeLamp(ClipPlayer body)
    {
        _lamp = HeldThing.Give(body, lamp);
        coat!.IsSeen = true;
        SceneObject light = World.Create("Light", coat.Transform);
        light.Add<MeshRenderer>().Meshes = [mark];
        light.Transform.LocalScale = new Vector3(radius * 2f, radius * 2f, 1f);
        _mark = light.Transform;
        if (glow.Length > 0)
        {
            Host.Effects.PlayOn(glow, _mark);
        }
    }

    private void PutLampDown()
    {
        if (_lamp.IsAlive())
        {
            _lamp.Object.Destroy();
        }

        _lamp = null;
        HidePlaces();
    }

    /// <summary>Without the lamp nobody knows yet which place comes next.</summary>
    private void HidePlaces()
    {
        if (CountsPlaces && coat.IsAlive())
        {
            coat.IsSeen = false;
        }
    }

    private void Shine()
    {
        _at = Vector2.Lerp(_at, _goal, 1f - MathF.Exp(-Follow * Time.FrameTime));
        _mark!.LocalPosition = Coat.ToWall(_at) + Vector3.UnitZ * 0.03f;
        if (coat!.Rub(_at, _at + Vector2.UnitY * Spot, radius, Time.FrameTime / (shinesFor * Spot)) > 0)
        {
            CountLit();
        }
    }

    /// <summary>Where one place is shown after the other he is told how many there are.</summary>
    private void CountLit()
    {
        if (CountsPlaces)
        {
            World.Find<LessonsUI>()?.Insist("shine", coat!.Fallen, coat.Count);
        }
    }
}
