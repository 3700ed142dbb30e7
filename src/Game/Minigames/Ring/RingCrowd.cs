using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Social;

namespace Corvane.Game.Minigames.Ring;

/// <summary>Those who stand behind the ropes while a tournament lasts.</summary>
public sealed class RingCrowd : Component
{
    /// <summary>Metres between two of them; they don't stand quite in line.</summary>
    private const float Apart = 0.62f, Uneven = 0.16f;

    public Template? template;
    public List<string> people = [];
    public List<MotionClip> watching = [];
    public MotionClip? cheering;

    private readonly List<ClipPlayer> _bodies = [];
    private double _cheersUntil;

    /// <summary>Lets them cheer for some seconds.</summary>
    public void Cheer(float seconds)
    {
        _cheersUntil = Time.Now + seconds;
        _bodies.ForEach(body => Play(body, cheering));
    }

    protected override void OnEnable()
    {
        for (int i = 0; i < people.Count && template != null; i++)
        {
            Vector3 place = new((i - (people.Count - 1) * 0.5f) * Apart, 0f, i % 2 * Uneven);
            SceneObject person = World.Copy(template, Transform, Transform.PointToWorld(place), Maths.Turn(180f));
            person.Get<PersonFigure>()!.Person = people[i];
            if (person.Get<Attention>() is { } eyes)
            {
                // Whoever boxes has left his own body standing beside the ring, and nobody has come to look at that.
                eyes.Show = Transform.Parent;
            }

            _bodies.Add(person.Get<ClipPlayer>()!);
            Play(_bodies[i], watching[i % watching.Count]);
        }
    }

    protected override void OnDisable()
    {
        foreach (ClipPlayer body in _bodies)
        {
            if (body.IsAlive())
            {
                body.Object.Destroy();
            }
        }

        _bodies.Clear();
    }

    protected override void OnFrame()
    {
        if (_cheersUntil > 0.0 && Time.Now > _cheersUntil)
        {
            _cheersUntil = 0.0;
            for (int i = 0; i < _bodies.Count; i++)
            {
                Play(_bodies[i], watching[i % watching.Count]);
            }
        }
    }

    /// <summary>Nobody moves like his neighbour.</summary>
    private void Play(ClipPlayer body, MotionClip? clip)
    {
        if (clip != null)
        {
            body.Play(clip, 0.2f).NormalizedTime = Host.ShowChance.Between(0f, 1f);
        }
    }
}
