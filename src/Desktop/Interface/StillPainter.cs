using System.Diagnostics;
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Desktop.People;
using Corvane.Desktop.Sheets;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Raylib_cs;

namespace Corvane.Desktop.Interface;

/// <summary>Takes the photographs of people that the interface shows, each once, or anew when somebody has changed his clothes.</summary>
/// <param name="clothes">What people wear instead of their own things. "arga:top-hoodie" is somebody dressed so for this photograph alone.</param>
internal sealed unsafe class StillPainter(string contentFolder, IReadOnlyDictionary<string, string> clothes, Action<string> tellMissing) : IDisposable
{
    /// <summary>Photographs are taken larger than they are shown, so that outlines are smooth.</summary>
    private const float Larger = 2.5f, Largest = 2f;

    /// <summary>A window that has grown by so much needs them anew.</summary>
    private const float Growth = 1.2f;

    private const float FieldOfView = 16f;

    /// <summary>So many are read beside the game at once.</summary>
    private const int Readers = 3;

    /// <summary>Large ones that nobody has looked at for so many seconds are taken anew when they are wanted again.</summary>
    private const double Kept = 10.0;
    private const int Large = 1 << 17;

    private const char Wears = ':';

    private static readonly string[] s_parts = ["hair-", "top-", "bottom-", "shoes-"];

    private readonly Dictionary<StillPicture, Photograph> _taken = [];
    private readonly Dictionary<string, PersonShape?> _people = [];
    private readonly Dictionary<string, Task<PreparedPerson?>> _coming = [];
    private readonly Matrix4x4[] _bones = new Matrix4x4[PersonRenderer.MostBones];
    private readonly Pose _pose = new();
    private PersonRenderer? _renderer;
    private ShaderProgram? _same;
    private uint _nothing;
    private ClipLibrary? _clips;
    private float _scale;
    private bool _isShownSmall;

    /// <summary>The photograph; 0 until it is taken.</summary>
    public uint Find(StillPicture still) => _taken.TryGetValue(still, out Photograph? taken) ? taken.Texture : 0;

    /// <summary>
    /// Takes some of the photographs that are wanted now, and lets the window be drawn on afterwards. Waits for people who are
    /// still being read only where all are wanted, and never for those who are only being made. Tells whether there was one to take.
    /// </summary>
    public bool Take(IReadOnlyList<Picture> wanted, int first, int most, int width, int height)
    {
        float pixels = UserInterface.PixelsForUnit(width, height), scale = MathF.Min(Largest, pixels * Larger);
        if (scale > _scale * Growth)
        {
            most = _taken.Count > 0 ? int.MaxValue : most;
            _scale = scale;
            _isShownSmall = scale >= pixels * 2f;
            Forget();
        }

        uint screen = 0;
        int count = 0;
        bool isWaiting = false;
        for (int i = first; i < wanted.Count && count < most; i++)
        {
            if (wanted[i] is not StillPicture still)
            {
                continue;
            }

            string worn = clothes.GetValueOrDefault(still.Person, "");
            if (_taken.TryGetValue(still, out Photograph? taken) && taken.Clothes == worn)
            {
                taken.SeenAt = Stopwatch.GetTimestamp();
                continue;
            }

            string[] models = ModelsOf(still.Person, worn);
            if ((most < int.MaxValue || Array.Exists(models, IsBeingMade)) && !HaveCome(models, ref isWaiting))
            {
                isWaiting = true;
            }
            else
            {
                if (count++ == 0)
                {
                    Rlgl.DrawRenderBatchActive();
                    screen = Rlgl.GetActiveFramebuffer();
                }

                if (taken != null)
                {
                    Rlgl.UnloadTexture(taken.Texture);
                }

                _taken[still] = Take(still, models, worn);
            }
        }

        if (count > 0)
        {
            Rlgl.EnableFramebuffer(screen);
            Rlgl.Viewport(0, 0, width, height);
        }
        else if (first == 0 && !isWaiting)
        {
            SendHome();
            ForgetOld();
        }

        return count > 0 || isWaiting;
    }

    public void Dispose()
    {
        Forget();
        SendHome();
        _renderer?.Dispose();
        _same?.Dispose();
        Rlgl.UnloadVertexArray(_nothing);
    }

    /// <summary>Their photographs are taken, so nobody needs the people any more.</summary>
    private void SendHome()
    {
        foreach (PersonShape? shape in _people.Values)
        {
            shape?.Dispose();
        }

        _people.Clear();
        _coming.Clear();
    }

    private void Forget()
    {
        foreach (Photograph taken in _taken.Values)
        {
            Rlgl.UnloadTexture(taken.Texture);
        }

        _taken.Clear();
    }

    private void ForgetOld()
    {
        foreach ((StillPicture still, Photograph taken) in _taken)
        {
            if (taken.Pixels >= Large && Stopwatch.GetElapsedTime(taken.SeenAt).TotalSeconds > Kept)
            {
                _taken.Remove(still);
                Rlgl.UnloadTexture(taken.Texture);
            }
        }
    }

    /// <summary>Whoever wears nothing special is one model; everybody else is put together from parts.</summary>
    private static string[] ModelsOf(string person, string worn)
    {
        if (person.IndexOf(Wears) is var end and > 0)
        {
            (person, worn) = (person[..end], person[(end + 1)..]);
        }

        if (worn.Length == 0)
        {
            return [person];
        }

        string[] pieces = worn.Split(',');
        return [$"parts/{person}-head-own", .. s_parts.Select(part => $"parts/{person}-{Array.Find(pieces, piece => piece.StartsWith(part, StringComparison.Ordinal)) ?? part + "own"}")];
    }

    private Photograph Take(StillPicture still, string[] models, string worn)
    {
        int width = (int)(still.Width * _scale) / 2 * 2, height = (int)(still.Height * _scale) / 2 * 2;
        Target target = Target.OfColor(width, height, true);
        target.Use();
        Rlgl.ClearColor(0, 0, 0, 0);
        Rlgl.ClearScreenBuffers();
        foreach (string model in models)
        {
            if (Person(model) is { } shape)
            {
                Draw(still, shape, width, height);
            }
        }

        if (_isShownSmall)
        {
            Target full = target;
            (width, height) = (width / 2, height / 2);
            target = Halve(full, width, height);
            full.Dispose();
        }

        int levels = 1;
        uint taken = target.TakeColor();
        CardContents.Name(taken, "photograph");
        Rlgl.GenTextureMipmaps(taken, width, height, PixelFormat.UncompressedR8G8B8A8, &levels);
        Rlgl.TextureParameters(taken, Rlgl.TEXTURE_MIN_FILTER, Rlgl.TEXTURE_FILTER_MIP_LINEAR);
        Rlgl.TextureParameters(taken, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(taken, Rlgl.TEXTURE_WRAP_S, Rlgl.TEXTURE_WRAP_CLAMP);
        Rlgl.TextureParameters(taken, Rlgl.TEXTURE_WRAP_T, Rlgl.TEXTURE_WRAP_CLAMP);
        return new Photograph(taken, width * height, worn) { SeenAt = Stopwatch.GetTimestamp() };
    }

    /// <summary>Keeps no more than is ever seen of a photograph that is always shown at half its size or smaller.</summary>
    private Target Halve(Target full, int width, int height)
    {
        _same ??= new ShaderProgram(Path.Combine(contentFolder, "data", "shaders"), "screen.vs", "same.fs");
        _nothing = _nothing != 0 ? _nothing : Rlgl.LoadVertexArray();
        Target half = Target.OfColor(width, height, false);
        half.Use();
        Rlgl.DisableDepthTest();
        Rlgl.DisableColorBlend();
        Rlgl.EnableVertexArray(_nothing);
        _same.Use();
        _same.Set("picture", 0, full.Color);
        Card.Draw(3);
        Rlgl.DisableTexture();
        Rlgl.DisableVertexArray();
        Rlgl.DisableShader();
        Rlgl.EnableColorBlend();
        return half;
    }

    private void Draw(StillPicture still, PersonShape shape, int width, int height)
    {
        _renderer ??= new PersonRenderer(Path.Combine(contentFolder, "data", "shaders"));
        if (_clips == null)
        {
            _clips = new ClipLibrary();
            _clips.AddFolder(Path.Combine(contentFolder, "data", "clips"), problem => throw new ContentException(problem));
        }

        MotionClip clip = _clips.Find(still.Clip) ?? throw new InvalidDataException($"interface/stills.txt: '{still.Name}' needs the clip '{still.Clip}', which is not there.");
        clip.Sample(still.Moment, out Stance stance);
        PoseSolver.Solve(stance, _pose);
        int bones = shape.Model.WriteBones(_pose, Matrix4x4.CreateRotationY(still.Turn * Maths.DegreesToRadians), _bones);
        Hanging.LetHang(shape.Model, _bones);
        float scale = shape.Model.Scale;
        float tall = (still.Top - still.Bottom) * scale;
        float middle = (still.Top + still.Bottom) * 0.5f * scale;
        float distance = tall * 0.5f / MathF.Tan(FieldOfView * 0.5f * Maths.DegreesToRadians);
        var eye = new Vector3(0f, middle + distance * 0.035f, distance);
        Matrix4x4 view = Matrix4x4.CreateLookAtLeftHanded(eye, new Vector3(0f, middle, 0f), Vector3.UnitY);
        _renderer.Begin(view * Stage.Projection(FieldOfView, (float)width / height, 0.1f, 100f), eye, tall / distance / height, still.IsInEvening ? PersonLight.LowSun : PersonLight.Studio, PersonRenderer.FineLine * _scale);
        _renderer.Draw(shape, PersonModel.Portrait, _bones.AsSpan(0, bones), new PersonLook(still.Eyes, still.Mouth) { RightFingers = _pose.RightFingers, LeftFingers = _pose.LeftFingers });
        _renderer.End();
    }

    /// <summary>Whether all parts of somebody are there. In one picture only one of them moves in.</summary>
    private bool HaveCome(string[] models, ref bool isWaiting)
    {
        bool all = true;
        foreach (string model in models)
        {
            if (!HasCome(model, !isWaiting))
            {
                all = false;
                isWaiting |= _people.ContainsKey(model);
            }
        }

        return all;
    }

    /// <summary>Whether somebody can be photographed at once. The first question sends for him, a later one gives him to the graphics card.</summary>
    /// <param name="mayMoveIn">Whether nobody else has moved in for this picture.</param>
    private bool HasCome(string id, bool mayMoveIn)
    {
        if (_people.ContainsKey(id))
        {
            return true;
        }

        if (!_coming.TryGetValue(id, out Task<PreparedPerson?>? coming))
        {
            if (_coming.Values.Count(static one => !one.IsCompleted) >= Readers)
            {
                return false;
            }

            _coming.Add(id, coming = Task.Run(() => Read(id)));
        }

        if (mayMoveIn && coming.IsCompleted)
        {
            _ = Person(id);
        }

        return false;
    }

    private PersonShape? Person(string id)
    {
        if (!_people.TryGetValue(id, out PersonShape? shape))
        {
            PreparedPerson? person = _coming.Remove(id, out Task<PreparedPerson?>? coming) ? coming.GetAwaiter().GetResult() : Read(id);
            if (person != null)
            {
                shape = new PersonShape(person);
            }
            else
            {
                tellMissing($"There is no person '{id}' to photograph.");
            }

            _people.Add(id, shape);
        }

        return shape;
    }

    private bool IsBeingMade(string id) => !_people.ContainsKey(id) && ComingFiles.IsComing(AnimalFiles.ModelFile(contentFolder, id));

    private PreparedPerson? Read(string id)
    {
        string file = AnimalFiles.ModelFile(contentFolder, id);
        return ComingFiles.Exists(file) ? new PreparedPerson(PersonModel.Load(file)) : null;
    }

    private sealed record Photograph(uint Texture, int Pixels, string Clothes)
    {
        public long SeenAt { get; set; }
    }
}
