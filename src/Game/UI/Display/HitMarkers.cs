using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Player;

namespace Corvane.Game.UI.Display;

/// <summary>
/// Whoever has just hit the player from outside the picture: a red burst on that edge, with an arrow that turns to him until it
/// is over or he is seen. One for each of them.
/// </summary>
public sealed class HitMarkers : Graphic
{
    private const float Seconds = 1.1f, Fades = 0.3f, Jumps = 0.12f, Jump = 0.35f;

    /// <summary>In interface units: how large it is, and how far it keeps from the edges. Above and below stand other things.</summary>
    private const float Burst = 132f, Arrow = 62f, Side = 90f, Top = 200f, Bottom = 240f;

    private const int Most = 6;

    /// <summary>The height of somebody's middle.</summary>
    private const float Middle = 1f;

    private readonly List<Mark> _marks = new(Most);

    [Inject] private IPlayerService _players = null!;
    [Inject] private UserInterface _interface = null!;

    private PlayerStats? _player;

    private readonly record struct Mark(Transform Attacker, double Since);

    public HitMarkers() => Color = Palette.Crimson;

    /// <summary>How many attackers it points at.</summary>
    public int Count { get; private set; }

    protected override void OnFrame()
    {
        if (_players.GetComponent<PlayerStats>() is var player && player != _player)
        {
            Forget();
            _player = player;
            _player?.WasHit += Add;
        }

        for (int i = _marks.Count - 1; i >= 0; i--)
        {
            if (!_marks[i].Attacker.IsAlive() || Time.Now - _marks[i].Since > Seconds)
            {
                _marks.RemoveAt(i);
            }
        }

        Count = 0;
        foreach (Mark mark in _marks)
        {
            Count += IsSeen(mark.Attacker) ? 0 : 1;
        }
    }

    protected override void OnDisable() => Forget();

    protected override void Draw(Painter painter)
    {
        if (Count == 0 || !_player.IsAlive() || Host.Cameras.Main is not { } camera)
        {
            return;
        }

        int burst = _interface.Fonts.Sign("burst"), arrow = _interface.Fonts.Sign("arrow");
        Area all = Rectangle.Area, edge = Area.Between(new Vector2(all.Left + Side, all.Bottom + Bottom), new Vector2(all.Right - Side, all.Top - Top));
        Vector3 place = _player.Transform.Position;
        float view = Maths.Yaw(camera.Transform.Forward);
        foreach (Mark mark in _marks)
        {
            if (IsSeen(mark.Attacker))
            {
                continue;
            }

            float bearing = Maths.Yaw(mark.Attacker.Position - place) - view, age = (float)(Time.Now - mark.Since);
            (float x, float y) = MathF.SinCos(bearing * Maths.DegreesToRadians);
            float way = MathF.Min(edge.Width * 0.5f / MathF.Max(0.01f, MathF.Abs(x)), edge.Height * 0.5f / MathF.Max(0.01f, MathF.Abs(y)));
            Vector2 middle = edge.Center + new Vector2(x, y) * way;
            float alpha = Maths.Clamp01((Seconds - age) / Fades), size = 1f + Jump * (1f - Maths.Clamp01(age / Jumps));
            painter.Sign(burst, middle, Burst * size, Color.WithAlpha(alpha), Color.WithAlpha(alpha));
            painter.Turn(-bearing, middle);
            painter.Sign(arrow, middle, Arrow * size, Palette.Sticker.WithAlpha(alpha), Palette.Sticker.WithAlpha(alpha));
            painter.Turn(bearing, middle);
        }
    }

    private bool IsSeen(Transform attacker) =>
        Host.Cameras.Main?.WorldToShare(attacker.Position + Vector3.UnitY * Middle) is { Z: > 0f, X: > 0f and < 1f, Y: > 0f and < 1f };

    private void Add(Transform attacker)
    {
        _marks.RemoveAll(mark => mark.Attacker == attacker);
        if (_marks.Count == Most)
        {
            _marks.RemoveAt(0);
        }

        _marks.Add(new Mark(attacker, Time.Now));
    }

    private void Forget()
    {
        _player?.WasHit -= Add;
        _player = null;
        _marks.Clear();
    }
}
