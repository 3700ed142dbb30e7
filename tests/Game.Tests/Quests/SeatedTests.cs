/*
 * Walks the player towards the hips of a seated guest from behind and from both sides, and
 * measures how near he gets on the level. The side of the feet is left out.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Tests.Town;

namespace Corvane.Game.Tests.Quests;

public sealed class SeatedTests
{
    /// <summary>His hips are behind his feet, where nothing else keeps others out of him.</summary>
    [Fact]
    public void Nobody_walks_into_whoever_sits_on_a_stool()
    {
        // In metres: how far the hips are behind the feet, and the distance that must be kept from
        // them.
        const float Hips = 0.365f, Apart = 0.4f;
        using var street = new LivingStreet();
        Vector3 feet = street.Player.Transform.Position + new Vector3(0f, 0f, 1.6f);
        SceneObject guest = street.Host.World.Copy(street.Host.Assets.Get<Template>("quests/world/guest")!);
        guest.Transform.Place(feet, Quaternion.Identity);
        street.Play(5);
        CharacterBody walker = street.Player.Get<CharacterBody>()!;
        Vector3 hips = feet - Vector3.UnitZ * Hips;
        foreach (Vector3 from in (ReadOnlySpan<Vector3>)[-Vector3.UnitZ, Vector3.UnitX, -Vector3.UnitX])
        {
            street.Player.Teleport(hips + from * 1.2f, Quaternion.Identity);
            street.Play(2);
            float nearest = float.MaxValue;
            // Sixty moves of 0.03 m make 1.8 m from a start 1.2 m away, so he would reach the hips
            // if nothing stopped him.
            for (int i = 0; i < 60; i++)
            {
                walker.Move(Maths.Normalize(Maths.Level(hips - walker.Transform.Position)) * 0.03f);
                nearest = MathF.Min(nearest, Maths.Level(walker.Transform.Position - hips).Length());
            }

            Assert.True(nearest > Apart, $"From {from} he comes within {nearest:0.00} m of the hips.");
        }
    }
}
