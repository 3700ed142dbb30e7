using System.Numerics;

namespace Corvane.Engine.Effects;

/// <summary>Starts effects by their names and knows which are playing. Their single pieces exist only where they are drawn.</summary>
public sealed class EffectRoom
{
    private const int Most = 128;
    private const float StopTime = 3f;

    /// <summary>So long after its end no piece of an effect is left; of one that was cleared much sooner.</summary>
    private const double LastPiece = 12.0, LastCleared = 0.5;

    private readonly Host _host;
    private readonly List<Effect> _playing = [];
    private readonly List<Ribbon> _ribbons = [];
    private readonly HashSet<string> _missing = [];
    private readonly Lazy<Dictionary<string, EffectRecipe>> _recipes;

    internal EffectRoom(Host host)
    {
        _host = host;
        _recipes = new Lazy<Dictionary<string, EffectRecipe>>(Load);
        host.On(FrameStep.EndOfFrame, Advance);
    }

    public IReadOnlyList<Effect> Playing => _playing;

    /// <summary>Lines on the ground and trails.</summary>
    public IReadOnlyList<Ribbon> Ribbons => _ribbons;

    public bool Has(string name) => _recipes.Value.ContainsKey(name);

    /// <summary>Plays an effect at a place. An unknown one is told once, and shows as a sign to makers.</summary>
    /// <param name="last">What its owner has played before; once all of that is gone it serves again.</param>
    public Effect? Play(string name, Vector3 place, Vector3 direction, Effect? last = null)
    {
        if (!_recipes.Value.TryGetValue(name, out EffectRecipe? recipe))
        {
            if (_missing.Add(name))
            {
                _host.Log.Error($"[Effects] There is no effect '{name}'.");
            }

            if (!_host.Options.IsDeveloper || !_recipes.Value.TryGetValue("Missing", out recipe))
            {
                return null;
            }
        }

        if (_playing.Count == Most)
        {
            int oldest = _playing.FindIndex(static effect => !effect.Recipe.IsLoop);
            if (oldest < 0)
            {
                return null;
            }

            End(oldest);
        }

        bool isGone = last is { IsOver: true } && last.Recipe == recipe && _host.Time.RealNow - last.OverSince > (last.IsCleared ? LastCleared : LastPiece);
        Effect started = isGone ? last! : new Effect(recipe);
        started.Begin(place, direction);
        _playing.Add(started);
        return started;
    }

    private void End(int at)
    {
        (_playing[at].IsOver, _playing[at].OverSince) = (true, _host.Time.RealNow);
        _playing.RemoveAt(at);
    }

    /// <summary>Plays an effect that hangs on an object until it is over, stopped, or the object is gone.</summary>
    public Effect? PlayOn(string name, Transform carrier, Vector3 offset = default, Effect? last = null)
    {
        Effect? started = Play(name, carrier.PointToWorld(offset), carrier.Forward, last);
        if (started != null)
        {
            (started.Carrier, started.CarrierOffset) = (carrier, offset);
        }

        return started;
    }

    internal void Add(Ribbon ribbon) => _ribbons.Add(ribbon);

    internal void Remove(Ribbon ribbon) => _ribbons.Remove(ribbon);

    private void Advance()
    {
        float frame = _host.Time.FrameTime, real = _host.Time.UnscaledFrameTime;
        for (int i = _playing.Count - 1; i >= 0; i--)
        {
            Effect effect = _playing[i];
            effect.Age += frame;
            effect.RealAge += real;
            if (effect.Carrier is { } carrier)
            {
                if (carrier.Object.IsDestroyed || !carrier.Object.IsActive)
                {
                    effect.Stop();
                    effect.Carrier = null;
                }
                else
                {
                    effect.Place = carrier.PointToWorld(effect.CarrierOffset);
                    effect.Direction = carrier.Forward;
                }
            }

            if (!effect.IsEmitting)
            {
                effect.StoppedFor += real;
            }

            if (effect.IsCleared || effect.Age > effect.Recipe.Length || (effect.Recipe.IsLoop && effect.StoppedFor > StopTime))
            {
                End(i);
            }
        }
    }

    private Dictionary<string, EffectRecipe> Load()
    {
        string path = Path.Combine(_host.Options.ContentFolder, "data", EffectFile.Path);
        return File.Exists(path) ? EffectFile.Read(path).Effects : [];
    }
}
