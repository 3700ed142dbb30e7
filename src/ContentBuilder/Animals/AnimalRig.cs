/*
 * Ties the surface of an animal to its bones and applies the stretches asked for in its
 * description. The constructor sets up joints and shapes per bone, then works out one Piece for
 * each bone, which maps unstretched places to stretched ones. Weigh measures against the
 * unstretched shapes, so it belongs before Stretch, which moves the finished mesh in place.
 * Inside, lengths are millimetres; the mesh and Joints are in metres.
 */
using System.Numerics;
using Corvane.ContentBuilder.People;
using Corvane.Engine;
using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Graphics;

namespace Corvane.ContentBuilder.Animals;

/// <summary>Which bones move which place of an animal, and how each bone stretches what belongs to it.</summary>
internal sealed class AnimalRig
{
    /// <summary>
    /// Indexed by bone. The limbs stand here twice, right before left, so that both sides find the
    /// same joints and shapes.
    /// </summary>
    private static readonly string[] s_names =
        ["hips", "chest", "neck", "head", "jaw", "tail", "tip", "fore1", "fore2", "fore3", "fore1", "fore2", "fore3", "hind1", "hind2", "hind3", "toe", "hind1", "hind2", "hind3", "toe"];

    private readonly Vector3[] _joints = new Vector3[AnimalSkeleton.BoneCount];
    private readonly Piece[] _pieces = new Piece[AnimalSkeleton.BoneCount];
    private readonly AnimalShape[][] _shapes;
    private readonly float _band;

    public AnimalRig(Animal animal)
    {
        for (int i = 0; i < _joints.Length; i++)
        {
            // Birds have no jaw, and nobody misses it.
            Vector3 joint = animal.Joints.TryGetValue(s_names[i], out Vector3 own) ? own : animal.Joints["head"];
            _joints[i] = IsLeft(i) ? joint with { X = -joint.X } : joint;
        }

        _shapes = [.. s_names.Select(name => animal.Shapes.Where(shape => shape.Joint == name).ToArray())];
        // The width over which neighbouring bones share the skin, growing with the animal: hips at
        // 600 mm give 12 + 54 = 66 mm.
        _band = 12f + 0.09f * _joints[0].Y;
        Stretch(animal);
    }

    /// <summary>
    /// Where the joints lie after stretching, which is where the stretched mesh needs them.
    /// </summary>
    public Vector3[] Joints => [.. _pieces.Select(piece => piece.NewJoint / 1000f)];

    /// <param name="isLoose">A skin of its own knows only the bones that have lines of it.</param>
    public void Weigh(Vector3 p, bool isLoose, Span<(int Bone, float Weight)> result)
    {
        Span<float> distances = stackalloc float[AnimalSkeleton.BoneCount];
        float nearest = float.MaxValue;
        for (int i = 0; i < distances.Length; i++)
        {
            // A limb of the other side never counts, however close it is. Shapes are described for
            // the right side only, so the distance is taken at the mirrored place.
            bool isOther = IsPaired(i) && IsLeft(i) != p.X < 0f;
            distances[i] = isOther ? float.MaxValue : Distance(_shapes[i], isLoose, p with { X = MathF.Abs(p.X) });
            nearest = MathF.Min(nearest, distances[i]);
        }

        result.Clear();
        float sum = 0f;
        for (int i = 0; i < distances.Length; i++)
        {
            // The nearest bone gets 1 and others fall to 0 across the band. With a band of 66, a
            // bone 33 mm further away than the nearest gets 0.5, squared 0.25.
            float weight = distances[i] == float.MaxValue ? 0f : MathF.Max(0f, 1f - (distances[i] - nearest) / _band);
            weight *= weight;
            if (IsPaired(i) && !isLoose)
            {
                // Limbs fade out towards the middle plane. As each side knows only its own limbs,
                // the skin would otherwise jump from one leg to the other there.
                weight *= Solid.Smooth(0f, 0.6f * _band, MathF.Abs(p.X));
            }

            int bone = i;
            // Keeps the result sorted, strongest first: 0.5 put into 0.8 and 0.3 pushes 0.3 one
            // place down, and what passes the last place is dropped.
            for (int k = 0; k < result.Length && weight > 0f; k++)
            {
                if (weight > result[k].Weight)
                {
                    (result[k], (int, float) next) = ((bone, weight), result[k]);
                    (bone, weight) = next;
                }
            }
        }

        foreach ((_, float weight) in result)
        {
            sum += weight;
        }

        // No bone has a claim when no shape matches or the limbs have faded to nothing; the hips
        // then carry the place alone.
        if (sum <= 0f)
        {
            result[0] = (0, 1f);
            return;
        }

        for (int k = 0; k < result.Length; k++)
        {
            // Brings the sum back to 1 after weak bones were dropped: 0.8, 0.5 and 0.3 become 0.5,
            // 0.3125 and 0.1875.
            result[k].Weight /= sum;
        }
    }

    /// <summary>Lengthens and thickens the finished mesh, bone by bone.</summary>
    public void Stretch(MeshData mesh)
    {
        // Changes the mesh in place, so a second call would stretch it again.
        for (int i = 0; i < mesh.Positions.Length; i++)
        {
            Vector3 place = Vector3.Zero, normal = Vector3.Zero;
            for (int k = i * 4; k < i * 4 + 4; k++)
            {
                Piece piece = _pieces[mesh.BoneIndices[k]];
                // Each of the four bones moves the place its own way, and the weights mix the
                // results. They must add up to 255, or the place is drawn towards or away from the
                // origin.
                place += piece.Place(mesh.Positions[i] * 1000f) * (mesh.BoneWeights[k] / 255f);
                normal += piece.Normal(mesh.Normals[i]) * (mesh.BoneWeights[k] / 255f);
            }

            mesh.Positions[i] = place / 1000f;
            mesh.Normals[i] = Maths.Normalize(normal);
        }

        mesh.RecalculateBounds();
    }

    private static bool IsPaired(int bone) => bone >= (int)AnimalBone.RightFore1;

    private static bool IsLeft(int bone) => (AnimalBone)bone is >= AnimalBone.LeftFore1 and <= AnimalBone.LeftFore3 or >= AnimalBone.LeftHind1;

    private static float Distance(AnimalShape[] shapes, bool isLoose, Vector3 p)
    {
        float nearest = float.MaxValue;
        foreach (AnimalShape shape in shapes)
        {
            nearest = shape.IsLoose == isLoose ? MathF.Min(nearest, shape.Distance(p)) : nearest;
        }

        return nearest;
    }

    private void Stretch(Animal animal)
    {
        (float Along, float Across) Of(string part) => animal.Stretches.GetValueOrDefault(part, (1f, 1f));
        (float legs, float thick) = Of("legs");
        // Parents must come before their children in the bone order, since a joint is moved by the
        // finished piece of its parent.
        for (int i = 0; i < _pieces.Length; i++)
        {
            var bone = (AnimalBone)i;
            string name = s_names[i];
            int parent = AnimalSkeleton.Parents[i];
            Vector3 moved = parent < 0 ? _joints[0] : _pieces[parent].Place(_joints[i]);
            if (IsPaired(i))
            {
                // Refigured at the top of each limb so that the sole stays on the ground. A joint
                // at 500 that the body carries to 600 gives 1.2, and the sole ends at 600 - 500 *
                // 1.2 = 0. The lower bones of the limb keep this factor.
                if (bone is AnimalBone.RightFore1 or AnimalBone.LeftFore1 or AnimalBone.RightHind1 or AnimalBone.LeftHind1)
                {
                    // From here down to the sole, however high the body carries it.
                    legs = moved.Y / _joints[i].Y;
                }

                _pieces[i] = new Piece(_joints[i], moved, Vector3.UnitY, legs, thick);
                continue;
            }

            (float along, float across) = Of(bone is AnimalBone.Hips or AnimalBone.Chest ? "body" : bone == AnimalBone.Jaw ? "head" : name);
            // The direction in which a part grows longer. Neck and tail point to the joint that
            // follows in the table, the head and the tip.
            Vector3 axis = bone switch
            {
                AnimalBone.Hips or AnimalBone.Chest => Vector3.UnitZ,
                AnimalBone.Head or AnimalBone.Jaw or AnimalBone.Tip => Vector3.UnitY,
                _ => Vector3.Normalize(_joints[i + 1] - _joints[i]),
            };
            if (parent < 0)
            {
                // Longer legs lift the body.
                var unlifted = new Piece(_joints[0], _joints[0], axis, along, across);
                // Lifts the body until the top of the hind leg is as high as the legs ask. At 500
                // with legs of 1.2 it should reach 600; if the stretched body alone puts it at
                // 490, the hips rise by 110. Here legs still holds the factor from the
                // description, because no limb has replaced it yet.
                Vector3 top = _joints[(int)AnimalBone.RightHind1];
                moved.Y += top.Y * legs - unlifted.Place(top).Y;
            }

            _pieces[i] = new Piece(_joints[i], moved, axis, along, across);
        }
    }

    /// <summary>
    /// How one bone changes space: a move from Joint to NewJoint, with one factor along the axis
    /// and another across it.
    /// </summary>
    private sealed record Piece(Vector3 Joint, Vector3 NewJoint, Vector3 Axis, float Along, float Across)
    {
        public Vector3 Place(Vector3 p)
        {
            Vector3 q = p - Joint;
            // Scales everything by Across, then corrects the part along the axis. With 1.5 along
            // and 1.1 across, 10 mm along the axis become 11 + 4 = 15, and 10 mm beside it become
            // 11.
            return NewJoint + q * Across + Axis * ((Along - Across) * Vector3.Dot(q, Axis));
        }

        /// <summary>
        /// Normals take the inverse factors, so that they stay upright on the stretched surface; a
        /// longer part turns them away from its axis. Neither factor may be 0.
        /// </summary>
        public Vector3 Normal(Vector3 n) => Maths.Normalize(n / Across + Axis * ((1f / Along - 1f / Across) * Vector3.Dot(n, Axis)));
    }
}
