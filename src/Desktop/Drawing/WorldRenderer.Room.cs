/*
 * Draws what a room needs beyond a street: its light, its mirror, and people with simple shadows.
 * When the scenery has a room, Draw first calls FindBodies, then DrawMirror, then paints the
 * scenery, for which Begin calls BeginRoom, and people come after that. FindBodies leaves its
 * result in _bodies and _shadowed, and BeginRoom hands it to the shaders, so it has to run before
 * any painting. DrawMirror swaps _frame and _followed for a mirrored view, runs the same drawing
 * methods, and puts everything back before the room itself is painted.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Desktop.People;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Raylib_cs;

namespace Corvane.Desktop.Drawing;

/// <content>What is different in rooms: their light comes from a picture, and people throw their shadows without a map.</content>
public sealed partial class WorldRenderer
{
    private const int MostShadowed = 4, PartsOfBody = 4;

    /// <summary>
    /// Each person takes eight vectors, two for each part: one end with the width in W, then the
    /// other end. Person 1 starts at index 8.
    /// </summary>
    private readonly Vector4[] _bodies = new Vector4[MostShadowed * PartsOfBody * 2];
    private readonly Vector4[] _personLight = new Vector4[LitRoom.SidesOfPerson];
    private readonly PersonRenderer _roomPeople;
    /// <summary>
    /// Null in a street and in pictures for the interface; Draw sets it anew from the scenery.
    /// </summary>
    private LitRoom? _room;
    private int _shadowed;
    /// <summary>
    /// True once DrawMirror has put the glass into the depth; Draw then leaves out the mirror's
    /// kind, which would paint over the reflection.
    /// </summary>
    private bool _hasMirror;

    private Vector3 RoomTint => _room == null ? AmbientTint.Rgb : AmbientTint.Rgb * _room.Lamplight(_frame.Light);

    private void BeginRoom(ShaderProgram shader)
    {
        BeginView(shader);
        shader.Set("ambientTint", RoomTint);
        if (_room != null)
        {
            shader.Set("hidden", _room.HiddenWalls(_frame.Camera));
            shader.Set("wallsAt", _room.Walls);
            // The whole array goes over, and entries past the count may be left from earlier
            // pictures, so "people" has to go with it.
            shader.Set("bodies", _bodies);
            shader.Set("people", _shadowed);
            _room.Set(shader, _frame.Light);
        }
    }

    /// <summary>
    /// What a mirror shows: the room once more, mirrored at the wall's plane and only as far as the mirror reaches. Then the
    /// mirror's face goes into the depth alone, so that the wall behind it stays away.
    /// </summary>
    private void DrawMirror(WorldScene scene, LitRoom room)
    {
        const int FrontFaces = 0, BackFaces = 1;
        // Show runs only if the settings allow it and a mirror is found; it returns true, so its
        // work hangs on this condition.
        _hasMirror = Settings.Graphic > 0 && room.FindMirror(_frame.Camera, _frame.Aspect, out RoomWindow mirror, out Vector4 area) && Show(mirror, area);

        bool Show(in RoomWindow glass, Vector4 share)
        {
            // Other cores may still search what the room itself shows.
            _triangles.Wait();
            (Frame own, Vector4 followed) = (_frame, _followed);
            // With the glass at z = 2 facing along z, the plane's distance is -2 and a point at z
            // = 5 lands at z = -1.
            Matrix4x4 turned = Matrix4x4.CreateReflection(new Plane(glass.Outward, -Vector3.Dot(glass.Outward, glass.Middle)));
            Vector3 eye = Vector3.Transform(own.Camera.Position, turned), ahead = Vector3.TransformNormal(own.Camera.Forward, turned);
            // Points are mirrored first and then projected by the room's own camera, so the
            // reflection falls on the very pixels that the glass covers.
            _frame = new Frame(own.Camera with { Position = eye, Rotation = Engine.Maths.Look(ahead) }, own.Light, turned * own.ToCube, own.Aspect, own.Width, own.Height, 0f);
            Rlgl.EnableScissorTest();
            // Two more pixels make up for rounding down: from 0.1 to 0.5 of 1001 pixels gives 100
            // and 400, and 502 reaches past the true edge at 500.5.
            Rlgl.Scissor((int)(share.X * own.Width), (int)(share.Y * own.Height), (int)((share.Z - share.X) * own.Width) + 2, (int)((share.W - share.Y) * own.Height) + 2);
            // What goes on behind the mirror's own wall would be mirrored into the room.
            bool isSeenThrough = room.IsSeenThrough;
            room.IsSeenThrough = false;

            // And what makes way for the camera makes none for him who looks into the mirror.
            _followed.W = Nobody;
            _roomPeople.IsMirrored = true;
            DrawPeopleInRoom(room, scene.Crowd);
            _roomPeople.IsMirrored = false;
            // Mirroring turns the winding of triangles round, so the faces to leave out are the
            // other ones until the reflection is done.
            Rlgl.SetCullFace(FrontFaces);
            // The order matters: FindSeen asks the cover what is hidden, and DrawKind reads the
            // parts that are ready only after Finish.
            scene.Scenery.Cover.Update(eye, _frame.ToCube);
            FindSeen(scene.Scenery);
            _triangles.Finish();
            for (SurfaceKind kind = 0; kind <= SurfaceKind.Far; kind++)
            {
                if (kind != SurfaceKind.Mirror)
                {
                    DrawKind(kind);
                }
            }

            // Scissors and cups are in there, too. Another set of them is seen from the room itself.
            scene.Props.Upload(_frame.ToCube, null, eye, _frame.Pixel);
            DrawProps(scene.Props);
            Rlgl.SetCullFace(BackFaces);
            Rlgl.DisableScissorTest();
            (_frame, _followed) = (own, followed);
            room.IsSeenThrough = isSeenThrough;
            // Draw goes on with things, cover and seen meshes, so all three are found again for
            // the room's own view, after _frame is restored.
            scene.Props.Upload(own.ToCube, null, own.Camera.Position, own.Pixel);
            scene.Scenery.Cover.Update(own.Camera.Position, own.ToCube);
            FindSeen(scene.Scenery);
            _triangles.Finish();
            Rlgl.ColorMask(false, false, false, false);
            // Mirrored things lie behind the glass, so its face passes the depth test and replaces
            // their depth.
            DrawKind(SurfaceKind.Mirror);
            Rlgl.ColorMask(true, true, true, true);
            return true;
        }
    }

    /// <summary>Legs, trunk and head of the nearest people, as the floor's shader counts with them.</summary>
    private void FindBodies(Crowd crowd)
    {
        const float LegWidth = 0.07f, TrunkWidth = 0.17f, HeadWidth = 0.1f, HeadHeight = 0.1f;
        Span<float> distances = stackalloc float[MostShadowed];
        Span<int> nearest = stackalloc int[MostShadowed];
        _shadowed = 0;
        ReadOnlySpan<Crowd.Member> members = CollectionsMarshal.AsSpan(crowd.Members);
        for (int i = 0; i < members.Length; i++)
        {
            if (members[i].Shape.Model.Joints.Length <= (int)Bone.RightToes)
            {
                // An animal has other limbs.
                continue;
            }

            // Squares are enough for comparing.
            float distance = Vector3.DistanceSquared(members[i].Place, _frame.Camera.Position);
            int at = _shadowed;
            while (at > 0 && distances[at - 1] > distance)
            {
                at--;
            }

            // The list is full and all in it are at least as near. With 1, 4, 9, 16 in it, 20 ends
            // here, while 6 gets place 2 and leaves 1, 4, 6, 9.
            if (at == MostShadowed)
            {
                continue;
            }

            _shadowed = Math.Min(MostShadowed, _shadowed + 1);
            for (int later = _shadowed - 1; later > at; later--)
            {
                (distances[later], nearest[later]) = (distances[later - 1], nearest[later - 1]);
            }

            (distances[at], nearest[at]) = (distance, i);
        }

        for (int i = 0; i < _shadowed; i++)
        {
            Crowd.Member member = members[nearest[i]];
            ReadOnlySpan<Matrix4x4> bones = crowd.BonesOf(member);
            Vector3[] joints = member.Shape.Model.Joints;
            Span<Vector4> body = _bodies.AsSpan(i * PartsOfBody * 2);
            Vector3 neck = At(Bone.Neck, joints, bones), head = At(Bone.Head, joints, bones);
            Put(body, 0, At(Bone.LeftUpperLeg, joints, bones), At(Bone.LeftFoot, joints, bones), LegWidth);
            Put(body, 1, At(Bone.Hips, joints, bones), neck, TrunkWidth);
            Put(body, 2, At(Bone.RightUpperLeg, joints, bones), At(Bone.RightFoot, joints, bones), LegWidth);
            // The head goes on in the direction from neck to head. The lower limit avoids dividing
            // by zero where both joints coincide.
            Put(body, 3, head, head + (head - neck) / MathF.Max(0.01f, Vector3.Distance(head, neck)) * HeadHeight, HeadWidth);
        }

        static Vector3 At(Bone bone, Vector3[] joints, ReadOnlySpan<Matrix4x4> bones) => Vector3.Transform(joints[(int)bone], bones[(int)bone]);

        static void Put(Span<Vector4> body, int part, Vector3 from, Vector3 to, float width)
        {
            body[part * 2] = new Vector4(from, width);
            body[part * 2 + 1] = new Vector4(to, 0f);
        }
    }

    private void DrawPeopleInRoom(LitRoom room, Crowd crowd)
    {
        _roomPeople.Size = (_frame.Width, _frame.Height);
        // This white light is the same for all; each person's own is set before he is drawn.
        _roomPeople.Begin(_frame.ToCube, _frame.Camera.Position, _frame.Pixel, new PersonLight(Vector3.UnitY, Engine.Color.White, Engine.Color.White, Engine.Color.White));
        DrawPeopleInRoom(room, crowd, false);
        DrawPeopleInRoom(room, crowd, true);
        _roomPeople.End();
        // In a mirror, scenery is painted right after this and needs depth and no blending.
        Rlgl.EnableDepthTest();
        Rlgl.DisableColorBlend();
    }

    /// <param name="areThin">Those whom one sees through, and nobody else: there has to be something behind them.</param>
    private void DrawPeopleInRoom(LitRoom room, Crowd crowd, bool areThin)
    {
        foreach (ref readonly Crowd.Member member in CollectionsMarshal.AsSpan(crowd.Members))
        {
            // In a mirror Absent decides instead, so whoever fades only for the camera still has a
            // reflection.
            PersonLook look = _roomPeople.IsMirrored ? member.Look with { Dissolved = member.Look.Absent } : member.Look;
            // The comparison with zero binds first: 0 is drawn in the first pass, 0.4 in the
            // second, and 1 in neither.
            if (look.Dissolved < 1f && look.Dissolved > 0f == areThin && Frustum.Sees(_frame.ToCube, RoomOf(member)))
            {
                // LightOn also fills _personLight, which all people share.
                Vector3 toSun = room.LightOn(member.Place, _frame.Light, RoomTint, _personLight);
                foreach (ShaderProgram shader in _roomPeople.Shaders)
                {
                    shader.Use();
                    shader.Set("toSun", toSun);
                    shader.Set("roomLight", _personLight);
                    shader.Set("feet", member.Place.Y);
                    shader.Set("seconds", Seconds);
                }

                _roomPeople.Draw(member.Shape, member.Level, crowd.BonesOf(member), look);
                // Has to happen before the next person, whose light replaces this one's in the
                // same shaders.
                _roomPeople.DrawWaiting();
                // A rehearsal also takes this path for solid people, so that it has been used
                // before somebody fades.
                if (areThin || IsRehearsal)
                {
                    _roomPeople.DrawThin();
                }
            }
        }
    }
}
