using System.Numerics;
using Corvane.Engine.Animation;

namespace Corvane.ContentBuilder.People;

/// <summary>
/// Which bones move which place. The rule looks at the place, not at the garment, or layers would part when somebody moves.
/// </summary>
internal sealed class Rig
{
    private readonly record struct Bar(Bone Bone, Vector3 Start, Vector3 End, float Radius, float Band);

    /// <summary>How high collars stand, so much further up the neck is the head's alone, and a distance at which no bone moves anything.</summary>
    private const float CollarRim = 1490f, BareNeck = 32f, OutOfReach = 160f;

    private const float Elbow = 30f, Corner = 36f;

    private readonly List<Bar> _right = [];
    private readonly Body _body;

    public Rig(Body body)
    {
        _body = body;
        Vector3 along = Vector3.Normalize(new Vector3(0.66f, -0.74f, 0.13f));
        Vector3 thumb = Vector3.Normalize(Vector3.UnitZ - along * along.Z);
        Vector3 hand = body.Wrist;
        float wide = 1f + 0.35f * MathF.Max(0f, body.Heavy);
        _right.Add(new(Bone.Hips, new(0, 924, 0), new(0, 1000, 0), 105 * wide, 100));
        _right.Add(new(Bone.Spine, new(0, 1052, 0), new(0, 1160, 0), 100 * wide, 100));
        _right.Add(new(Bone.Chest, new(0, 1209, 0), new(0, 1380, 0), 110 * wide, 100));
        _right.Add(new(Bone.Neck, new(0, 1440, -16), new(0, 1505, -4), 55, 50));
        _right.Add(new(Bone.Head, new(0, 1508, -4), new(0, 1680, 0), 85, 50));
        _right.Add(new(Bone.RightShoulder, new(30, 1392, -10), new(body.Shoulder.X - 10f, 1398, -12), 50, 70));
        _right.Add(new(Bone.RightUpperArm, body.Shoulder, body.Elbow, 48, 60));
        _right.Add(new(Bone.RightLowerArm, body.Elbow, hand, 37, 50));
        _right.Add(new(Bone.RightHand, hand, hand + 75f * along, 28, 30));
        _right.Add(new(Bone.RightFingers, hand + 87f * along, hand + 122f * along, 26, 20));
        _right.Add(new(Bone.RightFingerTips, hand + 128f * along, hand + 170f * along, 26, 20));
        _right.Add(new(Bone.RightThumb, hand + 34f * along + 38f * thumb, hand + 92f * along + 66f * thumb, 12, 16));
        _right.Add(new(Bone.RightUpperLeg, Body.Hip, Body.Knee, 75, 80));
        _right.Add(new(Bone.RightLowerLeg, Body.Knee, Body.Ankle, 46, 60));
        _right.Add(new(Bone.RightFoot, Body.Ankle, new(102, 22, 100), 36, 40));
        _right.Add(new(Bone.RightToes, new(102, 22, 100), new(102, 22, 160), 30, 30));
    }

    /// <summary>The rest joints of this body in metres.</summary>
    public Vector3[] Joints()
    {
        Vector3[] joints = Skeleton.Joints.ToArray();
        float shift = _body.Shoulder.X / 1000f - joints[(int)Bone.RightUpperArm].X;
        for (int bone = (int)Bone.RightUpperArm; bone <= (int)Bone.RightThumb; bone++)
        {
            joints[bone].X += shift;
            joints[bone - (int)Bone.RightShoulder + (int)Bone.LeftShoulder].X -= shift;
        }

        return joints;
    }

    public void Weigh(Vector3 p, Layer layer, Stuff stuff, Span<(int Bone, float Weight)> result)
    {
        bool left = p.X < 0f;
        Span<float> distances = stackalloc float[32];
        Span<int> bones = stackalloc int[32];
        // What of a scarf lies on the shoulders moves as the sleeves under it, or its hem would stand off like a wing.
        float onShoulders = layer == Layer.Head && stuff == Stuff.Cloth ? Solid.Smooth(1475f, 1425f, p.Y) : layer == Layer.Body ? 1f : 0f;
        float onArm = onShoulders > 0f ? onShoulders * OnArm(Body.Mirror(p)) : 0f;
        // Inside a collar the neck moves as the collar does, or it would break through whenever the head turns.
        // A full chin hangs as low, but stands out from the neck: it is the head's.
        float bare = layer == Layer.Head && stuff == Stuff.Skin
            ? MathF.Max(Solid.Smooth(CollarRim, CollarRim + BareNeck, p.Y + 0.36f * p.Z), Solid.Smooth(4f, 22f, _body.NeckDistance(Body.Mirror(p))))
            : 1f;
        int count = 0;
        for (int side = 0; side < 2; side++)
        {
            Vector3 q = side == 0 == left ? p with { X = -p.X } : p;
            foreach (Bar bar in _right)
            {
                bool sided = bar.Bone >= Bone.RightShoulder;
                if (!sided && side == 1 || !(Allowed(bar.Bone, p, layer, stuff, side == 1, bare) || (layer == Layer.Head && onShoulders > 0f && side == 0 && bar.Bone is Bone.Spine or Bone.RightUpperArm)))
                {
                    continue;
                }

                bones[count] = sided && left != (side == 1) ? (int)bar.Bone - OffsetOf(bar.Bone) : (int)bar.Bone;
                distances[count++] = Distance(bar, q) + (sided ? 0f : onArm) + (bare >= 1f || bar.Bone == Bone.Neck ? 0f : OutOfReach * (bar.Bone == Bone.Head ? 1f - bare : bare))
                    + (layer == Layer.Head && bar.Bone is Bone.Spine or Bone.RightUpperArm ? OutOfReach * (1f - onShoulders) : 0f);
            }
        }

        int closest = 0;
        for (int i = 1; i < count; i++)
        {
            closest = distances[i] < distances[closest] ? i : closest;
        }

        (float nearest, int nearestBone) = (distances[closest], bones[closest]);

        result.Clear();
        for (int i = 0; i < count; i++)
        {
            float band = MathF.Min(BandOf(bones[i]), IsElbow(bones[i], nearestBone) ? Elbow : IsShoulder(bones[i], nearestBone) ? Corner : float.MaxValue);
            float weight = MathF.Max(0f, 1f - (distances[i] - nearest) / band);
            weight *= weight;
            for (int k = 0; k < result.Length && weight > 0f; k++)
            {
                if (weight > result[k].Weight)
                {
                    (result[k], (int, float) next) = ((bones[i], weight), result[k]);
                    (bones[i], weight) = next;
                }
            }
        }

        float sum = 0f;
        foreach ((_, float weight) in result)
        {
            sum += weight;
        }

        for (int k = 0; k < result.Length; k++)
        {
            result[k].Weight /= sum;
        }
    }

    /// <summary>An apron hangs from the waist and lies on both thighs: each takes its half along, and between them it is stretched.</summary>
    public void WeighApron(Vector3 p, Span<(int Bone, float Weight)> result)
    {
        const float Waist = 985f, Lap = 850f, Between = 70f;
        Weigh(p with { Y = MathF.Max(p.Y, Waist) }, Layer.Body, Stuff.Cloth, result);
        float onLegs = Solid.Smooth(Waist, Lap, p.Y), right = Solid.Smooth(-Between, Between, p.X);
        if (onLegs > 0f)
        {
            // At the waist the first two bones hold nearly everything.
            float held = result[0].Weight + result[1].Weight;
            result[0].Weight *= (1f - onLegs) / held;
            result[1].Weight *= (1f - onLegs) / held;
            result[2] = ((int)Bone.RightUpperLeg, onLegs * right);
            result[3] = ((int)Bone.LeftUpperLeg, onLegs * (1f - right));
        }
    }

    /// <summary>Upper arm and forearm part within a hand's breadth, or a bent arm would be a hose.</summary>
    private static bool IsElbow(int a, int b) =>
        (a, b) is ((int)Bone.RightUpperArm, (int)Bone.RightLowerArm) or ((int)Bone.RightLowerArm, (int)Bone.RightUpperArm)
            or ((int)Bone.LeftUpperArm, (int)Bone.LeftLowerArm) or ((int)Bone.LeftLowerArm, (int)Bone.LeftUpperArm);

    /// <summary>So do shoulder and upper arm, or there would be a ball where an arm hangs from its bone.</summary>
    private static bool IsShoulder(int a, int b) =>
        (a, b) is ((int)Bone.RightUpperArm, (int)Bone.RightShoulder) or ((int)Bone.RightShoulder, (int)Bone.RightUpperArm)
            or ((int)Bone.LeftUpperArm, (int)Bone.LeftShoulder) or ((int)Bone.LeftShoulder, (int)Bone.LeftUpperArm);

    private static int OffsetOf(Bone right) => right >= Bone.RightUpperLeg ? (int)Bone.RightUpperLeg - (int)Bone.LeftUpperLeg : (int)Bone.RightShoulder - (int)Bone.LeftShoulder;

    private float BandOf(int bone)
    {
        foreach (Bar bar in _right)
        {
            if ((int)bar.Bone == bone || bar.Bone >= Bone.RightShoulder && (int)bar.Bone - OffsetOf(bar.Bone) == bone)
            {
                return bar.Band;
            }
        }

        return 50f;
    }

    /// <summary>
    /// How much further away the trunk is for cloth around an arm. Heavy people have a chest that reaches below their sleeves,
    /// and would hold on to the lower half of each while the arm rises out of it.
    /// </summary>
    private float OnArm(Vector3 q) =>
        (0.3f + 0.45f * MathF.Max(0f, _body.Heavy)) * MathF.Max(0f, _body.TrunkDistance(q) - _body.ArmDistance(q)) * Solid.Smooth(60f, 160f, _body.AlongArm(q));

    private static float Distance(in Bar bar, Vector3 q)
    {
        if (bar.Bone <= Bone.Chest)
        {
            q.X *= 0.55f;
        }

        return Solid.Bar(q, bar.Start, bar.End, bar.Radius, bar.Radius);
    }

    private bool Allowed(Bone bone, Vector3 p, Layer layer, Stuff stuff, bool otherSide, float bare)
    {
        if (layer == Layer.Head)
        {
            return bone is Bone.Neck or Bone.Head || (bare < 1f || p.Y < 1480f) && bone is Bone.Chest or Bone.RightShoulder;
        }

        bool arm = bone is >= Bone.RightUpperArm and <= Bone.RightThumb;
        bool hand = bone is >= Bone.RightHand and <= Bone.RightThumb;
        bool leg = bone >= Bone.RightUpperLeg;
        if (bone == Bone.Head || otherSide && (arm || leg && p.Y < 860f))
        {
            return false;
        }

        if (stuff == Stuff.Skin && MathF.Abs(p.X) > 260f)
        {
            return arm;
        }

        // Gloves turn with the wrist but don't bend with the fingers; sleeves end before it.
        bool glove = stuff != Stuff.Skin && bone == Bone.RightHand && _body.AlongArm(Body.Mirror(p)) > 535f;
        return !(hand && stuff != Stuff.Skin && !glove) && !(leg && p.Y > 1200f) && !(arm && p.Y < 1080f && MathF.Abs(p.X) < 230f) && !(p.Y < 800f && MathF.Abs(p.X) < 230f && !leg);
    }
}
