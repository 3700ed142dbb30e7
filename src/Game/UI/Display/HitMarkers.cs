using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Interface;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.UI.Display;

/// <summary>
/// Whoever has just hit the player from outside the picture: a red burst on that edge, with an arrow that turns to him until it
/// is over or he is seen. One for each of them. And whoever will strike next and isn't seen: the sign that hangs over others then,
/// on the edge behind which he is, and a ring that closes upon it as the blow touches. Where nobody is seen any more, behind a wall
/// or far off, an arrow leads to the nearest.
/// </summary>
public sealed class HitMarkers : Graphic
{
    private const float ShownSeconds = 1.1f, FadeSeconds = 0.3f, JumpSeconds = 0.12f, JumpSize = 0.35f;

    /// <summary>In interface units: how large it is, and how far it keeps from the edges. Above and below stand other things.</summary>
    private const float BurstSize = 132f, ArrowSize = 62f;
    private const float SideMargin = 90f, TopMargin = 200f, BottomMargin = 240f;

    /// <summary>The warning: its sign's parts, how far out its arrow stands, how much it beats, and the ring, which begins so many seconds before the touch.</summary>
    private const float WarningSize = 130f, WarningArrowSize = 80f, WarningArrowOut = 112f, WarningMargin = 165f, WarningHeight = 190f, Beat = 0.07f, BeatsPerSecond = 3f, RingSeconds = 0.5f, RingWidth = 9f;

    /// <summary>How far the names of those who fight beside the player reach into the picture.</summary>
    private const float NamesWidth = 370f;

    /// <summary>So near the edge one sees an arm of him at most.</summary>
    private const float HardlySeen = 0.035f;

    /// <summary>After so many seconds without anybody in sight the player looks for them, and how high over a head the arrow hangs.</summary>
    private const double LooksFor = 1.5, LookInterval = 0.2;
    private const float OverHead = 2.4f, LostArrowSize = 70f;

    /// <summary>Whoever is farther off than this looks like everybody in the street.</summary>
    private const float FarOff = 10f;

    private const int Most = 6;

    /// <summary>The height of somebody's middle.</summary>
    private const float MiddleHeight = 1f;

    private readonly List<Mark> _marks = new(Most);

    [Inject] private IPlayerService _players = null!;
    [Inject] private UserInterface _interface = null!;

    [Inject] private EnemyAIManager _enemies = null!;

    private PlayerStats? _player;
    private CombatCenteredCamera? _view;
    private double _seenAt, _nextLook;

    private readonly record struct Mark(Transform Attacker, double Since);

    public HitMarkers() => Color = Palette.Crimson;

    /// <summary>How many attackers it points at.</summary>
    public int Count { get; private set; }

    /// <summary>Who strikes next without being seen.</summary>
    public EnemyAI? Coming { get; private set; }

    /// <summary>The nearest of those who fight, while none of them is in sight.</summary>
    public EnemyAI? Lost { get; private set; }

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

        Coming = _enemies.Next is { IsDead: false } next && !IsSeen(next.Transform, HardlySeen) ? next : null;
        if (Time.Now >= _nextLook)
        {
            _nextLook = Time.Now + LookInterval;
            EnemyAI? nearest = FindNearest(out bool isAnyInSight);
            _seenAt = isAnyInSight || nearest == null ? Time.Now : _seenAt;
            Lost = Time.Now - _seenAt > LooksFor ? nearest : null;
            _view = _view.IsAlive() ? _view : World.Find<CombatCenteredCamera>();
            _view?.Lost = Lost?.Transform;
        }
    }

    private EnemyAI? FindNearest(out bool isAnyInSight)
    {
        isAnyInSight = false;
        EnemyAI? nearest = null;
        IReadOnlyList<EnemyAI> enemies = _enemies.GetActiveEnemies();
        for (int i = 0; i < enemies.Count && _player.IsAlive(); i++)
        {
            if (enemies[i] is { IsDead: false, IsInCombat: true, IsLookingOn: false } enemy)
            {
                isAnyInSight |= DistanceTo(enemy) < FarOff * FarOff && IsSeen(enemy.Transform) && !IsHidden(enemy.Transform);
                nearest = nearest == null || DistanceTo(enemy) < DistanceTo(nearest) ? enemy : nearest;
            }
        }

        return nearest;

        float DistanceTo(EnemyAI enemy) => Vector3.DistanceSquared(enemy.Transform.Position, _player!.Transform.Position);
    }

    private bool IsHidden(Transform other)
    {
        Vector3 eye = Host.Cameras.Main!.View.Position, way = other.Position + Vector3.UnitY * MiddleHeight - eye;
        return Host.Physics.Ray(eye, Maths.Normalize(way), way.Length(), Layers.Walls, out _);
    }

    protected override void OnDisable() => Forget();

    protected override void Draw(Painter painter)
    {
        if ((Count == 0 && Coming == null && Lost == null) || !_player.IsAlive() || Host.Cameras.Main is not { } camera)
        {
            return;
        }

        int burst = _interface.Fonts.Sign("burst"), arrow = _interface.Fonts.Sign("arrow");
        float view = Maths.Yaw(camera.Transform.Forward);
        foreach (Mark mark in _marks)
        {
            if (mark.Attacker == Coming?.Transform || IsSeen(mark.Attacker))
            {
                continue;
            }

            float bearing = BearingOf(mark.Attacker, view), age = (float)(Time.Now - mark.Since);
            Vector2 middle = OnEdge(bearing);
            float alpha = Maths.Clamp01((ShownSeconds - age) / FadeSeconds), size = 1f + JumpSize * (1f - Maths.Clamp01(age / JumpSeconds));
            painter.Sign(burst, middle, BurstSize * size, Color.WithAlpha(alpha), Color.WithAlpha(alpha));
            painter.Turn(-bearing, middle);
            painter.Sign(arrow, middle, ArrowSize * size, Palette.Sticker.WithAlpha(alpha), Palette.Sticker.WithAlpha(alpha));
            painter.Turn(bearing, middle);
        }

        if (Coming != null)
        {
            Warn(painter, Coming, BearingOf(Coming.Transform, view), burst, arrow);
        }
        else if (Lost.IsAlive())
        {
            LeadTo(painter, camera, Lost.Transform, view, arrow);
        }
    }

    /// <summary>Over whoever stands behind something, and on the edge towards whoever is beside the picture.</summary>
    private void LeadTo(Painter painter, SceneCamera camera, Transform other, float view, int arrow)
    {
        bool isBeside = !IsSeen(other);
        float bearing = isBeside ? BearingOf(other, view) : 180f;
        Vector3 share = camera.WorldToShare(other.Position + Vector3.UnitY * OverHead);
        Area all = Rectangle.Area;
        Vector2 middle = isBeside ? OnEdge(bearing) : new Vector2(all.Left + share.X * all.Width, all.Bottom + MathF.Min(share.Y * all.Height, all.Height - TopMargin));
        painter.Turn(-bearing, middle);
        painter.Sign(arrow, middle, LostArrowSize * 1.35f, Palette.Sticker, Palette.Sticker);
        painter.Sign(arrow, middle, LostArrowSize, Color, Color);
        painter.Turn(bearing, middle);
    }

    private void Warn(Painter painter, EnemyAI enemy, float bearing, int burst, int arrow)
    {
        Vector2 middle = BesidePicture(bearing);
        Color color = enemy.ComesBeyondGuard ? EnemyAI.BeyondGuard : Color;
        float size = 1f + Beat * MathF.Sin(MathF.Tau * BeatsPerSecond * (float)Time.Now), left = enemy.SecondsToContact;
        painter.Turn(-bearing, middle);
        Vector2 tip = middle + new Vector2(0f, WarningArrowOut * size);
        painter.Sign(arrow, tip, WarningArrowSize * 1.35f, Palette.Sticker, Palette.Sticker);
        painter.Sign(arrow, tip, WarningArrowSize, color, color);
        painter.Turn(bearing, middle);
        painter.Sign(burst, middle, WarningSize * 1.16f * size, Palette.Sticker, Palette.Sticker);
        painter.Sign(burst, middle, WarningSize * size, color, color);
        painter.Box(new Area(middle.X - 8f, middle.Y - 8f, 16f, 40f), Palette.Sticker, 7f);
        painter.Box(new Area(middle.X - 8f, middle.Y - 32f, 16f, 16f), Palette.Sticker, 8f);
        if (left is > 0f and < RingSeconds)
        {
            painter.Ring(middle, WarningSize * (0.5f + 0.5f * left / RingSeconds), RingWidth, 0f, 1f, Palette.Sticker);
        }
    }

    /// <summary>To which side of the view somebody stands, as seen by the player.</summary>
    private float BearingOf(Transform other, float view) => Maths.Yaw(other.Position - _player!.Transform.Position) - view;

    /// <summary>Left or right, the lower the farther behind the player: there nothing else stands, and one knows to which side to turn.</summary>
    private Vector2 BesidePicture(float bearing)
    {
        Area all = Rectangle.Area;
        (float x, float y) = MathF.SinCos(bearing * Maths.DegreesToRadians);
        return BesideNames(new Vector2(x < 0f ? all.Left + WarningMargin : all.Right - WarningMargin, all.Center.Y + WarningHeight * y), WarningArrowOut);
    }

    private Vector2 OnEdge(float bearing)
    {
        Area all = Rectangle.Area, edge = Area.Between(new Vector2(all.Left + SideMargin, all.Bottom + BottomMargin), new Vector2(all.Right - SideMargin, all.Top - TopMargin));
        (float x, float y) = MathF.SinCos(bearing * Maths.DegreesToRadians);
        return BesideNames(edge.Center + new Vector2(x, y) * MathF.Min(edge.Width * 0.5f / MathF.Max(0.01f, MathF.Abs(x)), edge.Height * 0.5f / MathF.Max(0.01f, MathF.Abs(y))), BurstSize * 0.5f);
    }

    /// <summary>On the left stand friends and how they are.</summary>
    private Vector2 BesideNames(Vector2 middle, float room) =>
        _enemies.GetActiveAllies().Count > 0 ? middle with { X = MathF.Max(middle.X, Rectangle.Area.Left + NamesWidth + room) } : middle;

    private bool IsSeen(Transform attacker, float margin = 0f) =>
        Host.Cameras.Main?.WorldToShare(attacker.Position + Vector3.UnitY * MiddleHeight) is { Z: > 0f } share
        && share.X > margin && share.X < 1f - margin && share.Y > 0f && share.Y < 1f;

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
