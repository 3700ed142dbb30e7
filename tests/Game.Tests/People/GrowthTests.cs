/*
 * Loads people of unusual build and checks that their leg joints match the common skeleton, while
 * the head has the share of the height that suits their age.
 */
using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.People;

public sealed class GrowthTests
{
    /// <summary>Clips are measured by the legs; what makes somebody small or old lies above them.</summary>
    [Theory]
    [InlineData("child1", 1.10f, 4.2f, 5.0f)]
    [InlineData("child5", 1.41f, 4.8f, 5.6f)]
    [InlineData("mbahparto", 1.63f, 5.5f, 6.6f)]
    public void Small_and_old_people_walk_on_everybodys_legs(string id, float height, float fewestHeads, float mostHeads)
    {
        PersonModel model = PersonModel.LoadMeasures(Path.Combine(ContentFolder.Find(), "people", id + ".person"));
        for (Bone bone = Bone.LeftUpperLeg; bone <= Bone.RightToes; bone++)
        {
            Assert.True(Vector3.Distance(Skeleton.Joints[(int)bone], model.Joints[(int)bone]) < 1e-4f, $"{bone}");
        }

        // Joints are held before Scale, so only this length needs it. At 1.10 m, 4.2 to 5 heads
        // mean a head of 22 to 26 cm.
        float head = (model.HeadTop - model.Joints[(int)Bone.Head].Y) * model.Scale;
        Assert.InRange(height / head, fewestHeads, mostHeads);
    }
}
