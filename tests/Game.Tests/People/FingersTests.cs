/*
 * Bends the outer fingers of finished people and looks at which corners of the skin move. For both
 * detailed versions of a body, Move places every corner by its bones, first with straight fingers
 * and then with one finger of one hand bent. The corners that differ must lie near the knuckles,
 * on the proper side of the hand, and move by a believable distance.
 */
using System.Numerics;
using Corvane.Desktop.People;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Tests.People;

/// <summary>Forefinger and little finger bend by themselves, and nothing else of a body goes with them.</summary>
public sealed class FingersTests
{
    [Theory]
    [InlineData("arga")]
    [InlineData("nanda")]
    [InlineData("child1")]
    public void Each_outer_finger_moves_by_itself_and_only_its_own_skin(string person)
    {
        PersonModel model = PersonModel.Load(Path.Combine(ContentFolder.Find(), "people", person + ".person"));
        var pose = new Pose();
        PoseSolver.Solve(new Stance(), pose);
        foreach (int level in (int[])[PersonModel.Portrait, PersonModel.Near])
        {
            PersonVertex[] skin = new PreparedPerson(model).Vertices[level];
            Vector3[] resting = Move(default);
            foreach ((Bone hand, bool isRight) in ((Bone, bool)[])[(Bone.RightHand, true), (Bone.LeftHand, false)])
            {
                // The first two values bend the finger on the +Z side of the knuckles, the last
                // two the one on the -Z side. The sign lets one comparison serve both.
                foreach ((OuterFingers bent, float side) in ((OuterFingers, float)[])[(new(20f, 20f, 0f, 0f), 1f), (new(0f, 0f, 20f, 20f), -1f)])
                {
                    Vector3[] moved = Move(isRight ? new PersonLook { RightFingers = bent } : new PersonLook { LeftFingers = bent });
                    Vector3 knuckles = model.Joints[(int)hand + 1];
                    int[] changed = [.. Enumerable.Range(0, skin.Length).Where(i => Vector3.Distance(resting[i], moved[i]) > 0.0005f)];
                    Assert.NotEmpty(changed);
                    // Skin may move within 12 cm of the knuckles and up to 2 cm across to the
                    // other side, since neighbouring fingers meet there.
                    Assert.All(changed, i => Assert.True(Vector3.Distance(skin[i].Position, knuckles) < 0.12f && (skin[i].Position.Z - knuckles.Z) * side > -0.02f, $"{person} {hand}: {skin[i].Position}"));
                    Assert.InRange(changed.Max(i => Vector3.Distance(resting[i], moved[i])), 0.015f, 0.08f);
                }
            }

            Vector3[] Move(PersonLook look)
            {
                // The single fingers have bones of their own behind those of the body, so the
                // array must hold both.
                var bones = new Matrix4x4[model.BoneCount + SingleFingers.BoneCount];
                model.WriteBones(pose, Matrix4x4.Identity, bones);
                SingleFingers.Write(model, look, bones);
                return [.. skin.Select(vertex =>
                {
                    Vector3 place = Vector3.Zero;
                    // Four bone numbers and four weights are packed into one uint each, lowest
                    // byte first. Weights of 0x4CB3 give 179/255 and then 76/255, together 1. The
                    // loop ends when no weight is left, not at the first zero byte.
                    for (uint bone = vertex.Bones, weights = vertex.Weights; weights != 0; bone >>= 8, weights >>= 8)
                    {
                        place += Vector3.Transform(vertex.Position, bones[(int)(bone & 255)]) * ((weights & 255) / 255f);
                    }

                    return place;
                })];
            }
        }
    }
}
