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
    private const float ShownSeconds = 1.1f, FadeSeconds = 0.3f, JumpSeconds = 0.12f, JumpSize = 0.35f;

    /// <summary>In interface units: how large it is, and how far it keeps from the edges. Above and below stand other things.</summary>
    private const float BurstSize = 132f, ArrowSize = 62f;
    private const float SideMargin = 90f, TopMargin = 200f, BottomMargin = 240f;

    private const int Most = 6;

    /// <summary>The height of somebody's middle.</summary>
    private const float MiddleHeight = 1f;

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
            if (!_marks[i].Attacker.IsAlive() || Time.Now - _marks[i].Since > ShownSeconds)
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
        Area all = Rectangle.Area, edge = Area.Between(new Vector2(all.Left + SideMargin, all.Bottom + BottomMargin), new Vector2(all.Right - SideMargin, all.Top - TopMargin));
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
            float alpha = Maths.Clamp01((ShownSeconds - age) / FadeSeconds), size = 1f + JumpSize * (1f - Maths.Clamp01(age / JumpSeconds));
            painter.Sign(burst, middle, BurstSize * size, Color.WithAlpha(alpha), Color.WithAlpha(alpha));
            painter.Turn(-bearing, middle);
            painter.Sign(arrow, middle, ArrowSize * size, Palette.Sticker.WithAlpha(alpha), Palette.Sticker.WithAlpha(alpha));
            painter.Turn(bearing, middle);
        }
    }

    private bool IsSeen(Transform attacker) =>
        Host.Cameras.Main?.WorldToShare(attacker.Position + Vector3.UnitY * MiddleHeight) is { Z: > 0f, X: > 0f and < 1f, Y: > 0f and < 1f };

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
