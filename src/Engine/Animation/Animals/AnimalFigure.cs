using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Animation.Animals;

/// <summary>The visible animal of an object, with the clip that it plays.</summary>
public sealed class AnimalFigure : Renderer
{
    private AnimalClip? _clip;
    private AnimalStance _before;
    private float _time, _fade, _faded;
    private PersonModel? _model;
    private string _animal = "dog";

    /// <summary>Whose model it is: a name of content/animals/animals.txt.</summary>
    public string Animal
    {
        get => _animal;
        set
        {
            _animal = value;
            _model = null;
            ModelName = AnimalFiles.NameOf(value);
        }
    }

    /// <summary>The clip with which it begins.</summary>
    public string Clip { get; set; } = "beast_stand";

    /// <summary>From 0, not there, to 1.</summary>
    [NotAuthored]
    public float Presence { get; set; } = 1f;

    [NotAuthored]
    public float Speed { get; set; } = 1f;

    /// <summary>The model's name among those of people.</summary>
    [NotAuthored]
    public string ModelName { get; private set; } = AnimalFiles.NameOf("dog");

    public AnimalClip? Current => _clip;

    /// <summary>Whether a clip that doesn't go round has come to its end.</summary>
    public bool IsOver => _clip is { IsLooping: false } clip && _time >= clip.Length;

    /// <summary>In metres above the ground.</summary>
    public float HipsHeight => Model is { } model ? model.Joints[0].Y * model.Scale : 0.4f;

    public override Box LocalBounds => new(new Vector3(-0.7f, -0.1f, -0.9f), new Vector3(0.7f, 1.2f, 0.9f));

    private PersonModel? Model => _model ??= Host.Assets.Get<PersonModel>(ModelName);

    /// <summary>Goes over to another movement; one that plays already goes on.</summary>
    public void Play(string name, float fade = 0.25f)
    {
        if (_clip?.Name == name && !IsOver)
        {
            return;
        }

        if (_clip != null)
        {
            Sample(out AnimalStance now);
            _before = now;
        }

        (_fade, _faded) = (_clip == null ? 0f : fade, 0f);
        _clip = Host.Assets.Get<AnimalClip>(name);
        _time = _clip is { IsLooping: true } ? Host.ShowChance.Between(0f, _clip.Length) : 0f;
    }

    /// <summary>Plays the walk, trot or run that belongs to a speed, as fast as the ground goes by.</summary>
    public void Go(float metresPerSecond, string walk = "beast_walk", string trot = "beast_trot", string run = "beast_run")
    {
        const float Trots = 2.4f, Runs = 7f;
        float pace = metresPerSecond / HipsHeight;
        Play(pace < Trots ? walk : pace < Runs ? trot : run);
        Speed = _clip is { Travel: > 0f } clip ? pace * clip.Length / clip.Travel : 1f;
    }

    /// <summary>The eyes at a moment of game time: each blinks in a rhythm of its own, and whoever sleeps has them closed.</summary>
    public Eyes EyesAt(double time)
    {
        double period = 3.4 + Object.Id * 37 % 29 / 8.0, since = (time + Object.Id * 1.7) % period;
        return _clip?.IsAsleep == true || since < 0.12 ? Eyes.Blink : Eyes.Rest;
    }

    /// <summary>The matrices that carry the rest pose into the world.</summary>
    public void WriteBones(PersonModel model, Span<Matrix4x4> bones)
    {
        Sample(out AnimalStance stance);
        AnimalSolver.Solve(stance, model.Joints, _clip?.HasWings == true, bones);
        Matrix4x4 body = Matrix4x4.CreateScale(model.Scale) * Transform.ToWorld;
        for (int i = 0; i < bones.Length; i++)
        {
            bones[i] *= body;
        }
    }

    /// <summary>Where a bone has carried a point of the rest pose, in the axes of the object: for what an animal has in its mouth.</summary>
    public Matrix4x4 BoneInBody(AnimalBone bone)
    {
        if (Model is not { } model)
        {
            return Matrix4x4.Identity;
        }

        Span<Matrix4x4> bones = stackalloc Matrix4x4[AnimalSkeleton.BoneCount];
        Sample(out AnimalStance stance);
        AnimalSolver.Solve(stance, model.Joints, _clip?.HasWings == true, bones);
        return Matrix4x4.CreateTranslation(model.Joints[(int)bone]) * bones[(int)bone] * Matrix4x4.CreateScale(model.Scale);
    }

    protected internal override void OnEnable()
    {
        base.OnEnable();
        if (_clip == null)
        {
            Play(Clip);
        }
    }

    protected internal override void OnFrame()
    {
        _time += Time.FrameTime * Speed;
        _faded += Time.FrameTime;
    }

    private void Sample(out AnimalStance stance)
    {
        if (_clip == null)
        {
            stance = default;
            return;
        }

        _clip.Sample(_time, out stance);
        if (_faded < _fade)
        {
            AnimalStance goal = stance;
            stance = _before;
            stance.MoveTo(goal, Maths.SmoothStep(0f, _fade, _faded));
        }
    }
}
