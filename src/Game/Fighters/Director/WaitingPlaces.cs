using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Director;

/// <summary>
/// Where those stand who wait for their turn. Whoever stands well stays: seen, at arm's length from the others, neither in
/// the player's back nor between him and the lens. Only who stands badly looks for another place.
/// </summary>
public sealed class WaitingPlaces(Host host)
{
    private const double JudgeInterval = 0.3;
    private const float BadPlace = -1f, BetterBy = 0.8f, WayCost = 0.16f;
    private const int MostMoved = 2, Directions = 13;

    /// <summary>Metres from the player: too near, the first row, the second, and out of it.</summary>
    private const float TooNearMetres = 3.6f, MustLeaveMetres = 3.3f, SecondRowMetres = 5.6f, TooFarMetres = 7.8f;

    /// <summary>From one who waits to the next.</summary>
    private const float ElbowroomMetres = 1.5f, CrowdedMetres = 1.2f;
    private const int FirstRowSeats = 4;

    /// <summary>What the first row is worth to somebody who would rather stand behind it, and whose rests are as they are written here.</summary>
    private const float NotInFront = 0.6f, UsualRest = 2f;
    private const float Side = 66f, Nearest = 4.1f, RowStep = 1f, PictureEdge = 0.05f;

    /// <summary>Metres a second: to get out of the way, to another place, and a step for its own sake.</summary>
    private const float Hurried = 3.1f, Changing = 1.8f, Strolling = 0.95f, RunningUp = 5f;
    private const float ShortestRest = 1.2f, LongestRest = 3.6f, StrollWay = 1.1f, Arrived = 0.25f;

    private static readonly float[] s_rows = [Nearest, Nearest + RowStep, Nearest + 2f * RowStep, Nearest + 3f * RowStep];

    private readonly Dictionary<EnemyAI, Post> _posts = [];
    private readonly List<EnemyAI> _waiting = [];
    private double _nextJudgement;
    private Sight _sight;

    /// <summary>Where somebody should go now; false when he stands well.</summary>
    public bool WayFor(EnemyAI enemy, out Vector3 place, out float speed)
    {
        Post? post = _posts.GetValueOrDefault(enemy);
        (place, speed) = (post?.Goal ?? default, post?.Speed ?? 0f);
        return post is { IsGoing: true };
    }

    /// <param name="turnsTo">Where the camera will look, if it isn't there yet.</param>
    public void Judge(IReadOnlyList<EnemyAI> enemies, Transform? player, float? turnsTo)
    {
        double now = host.Time.Now;
        if (now < _nextJudgement || player == null)
        {
            return;
        }

        _nextJudgement = now + JudgeInterval;
        _waiting.Clear();
        int going = 0, strolling = 0;
        for (int i = 0; i < enemies.Count; i++)
        {
            EnemyAI enemy = enemies[i];
            if (enemy.CurrentState != EnemyAI.State.Circling || enemy.Target == null)
            {
                if (_posts.TryGetValue(enemy, out Post? left))
                {
                    left.IsTaken = left.IsGoing = false;
                }

                continue;
            }

            _waiting.Add(enemy);
            if (!_posts.TryGetValue(enemy, out Post? post))
            {
                _posts.Add(enemy, post = new Post());
            }

            if (!post.IsTaken)
            {
                (post.IsTaken, post.RestUntil) = (true, now + host.Chance.Between(0f, LongestRest));
            }

            if (post.IsGoing && (Maths.Level(post.Goal - enemy.Transform.Position).Length() < Arrived || now > post.GiveUpAt))
            {
                post.IsGoing = false;
                post.RestUntil = now + host.Chance.Between(ShortestRest, LongestRest) * ((enemy.Archetype?.CirclingDuration ?? UsualRest) / UsualRest);
            }

            going += post is { IsGoing: true, Speed: > Strolling } ? 1 : 0;
            strolling += post is { IsGoing: true, Speed: <= Strolling } ? 1 : 0;
        }

        _sight = Sight.From(player.Position, turnsTo, host.Cameras.Main);
        foreach (EnemyAI enemy in _waiting)
        {
            Post post = _posts[enemy];
            Vector3 place = enemy.Transform.Position, target = enemy.Target!.Position;
            float distance = Maths.Level(place - target).Length(), value = ValueOf(enemy, place, target);
            bool isFar = distance > TooFarMetres + 1f;
            bool isUrgent = isFar || distance < MustLeaveMetres || IsCrowded(enemy, place) || !_sight.Shows(place);
            bool isLeaving = post is { IsGoing: true, Speed: > Strolling };
            if (isLeaving && _sight.Shows(post.Goal))
            {
                continue;
            }

            if (isUrgent || isLeaving || (value < BadPlace && going < MostMoved))
            {
                // Who is far off comes, however long the way: nobody waits where there is no fight.
                if (FindPlace(enemy, place, target, isFar ? float.MinValue : isUrgent ? value : value + BetterBy) is { } better)
                {
                    going++;
                    post.Go(better, isFar ? RunningUp : isUrgent ? Hurried : Changing, now, Maths.Level(better - place).Length());
                }
            }
            else if (!post.IsGoing && now >= post.RestUntil && strolling < (_waiting.Count + 1) / 2)
            {
                Vector3 spot = FindStep(enemy, place, target, value);
                if (spot == place && enemy.IsStandingWell)
                {
                    // Wedged in between walls and friends he can still show that he is there.
                    enemy.Taunt();
                }

                strolling++;
                post.Go(spot, Strolling, now, StrollWay);
            }
        }
    }

    public void Forget(EnemyAI enemy) => _posts.Remove(enemy);

    /// <summary>Whether two ways cross, seen from above.</summary>
    internal static bool Cross(Vector3 from, Vector3 to, Vector3 otherFrom, Vector3 otherTo)
    {
        return SideOf(from, to, otherFrom) != SideOf(from, to, otherTo) && SideOf(otherFrom, otherTo, from) != SideOf(otherFrom, otherTo, to);

        static bool SideOf(Vector3 a, Vector3 b, Vector3 point) => (b.X - a.X) * (point.Z - a.Z) - (b.Z - a.Z) * (point.X - a.X) > 0f;
    }

    /// <summary>What is wrong with a place, in points below 0.</summary>
    private float ValueOf(EnemyAI enemy, Vector3 place, Vector3 target)
    {
        float distance = Maths.Level(place - target).Length(), across = _sight.Across(place), value = 0f;
        value -= _sight.Shows(place) ? 0f : 3f;
        value -= distance < TooNearMetres ? 2f : distance > TooFarMetres ? 1.2f : 0f;
        value -= _sight.IsHiddenBehind(place, target) ? 1.1f : 0f;
        value -= distance < SecondRowMetres && enemy.Archetype is { PreferInnerRing: false } ? NotInFront : 0f;
        int before = 0;
        foreach (EnemyAI other in _waiting)
        {
            if (other == enemy)
            {
                continue;
            }

            Post post = _posts[other];
            Vector3 his = post.IsGoing ? post.Goal : other.Transform.Position;
            float gap = Maths.Level(his - place).Length();
            value -= MathF.Abs(_sight.Across(his) - across) < PictureEdge ? 0.45f : 0f;
            value -= gap < ElbowroomMetres ? 0.4f + 1.6f * (ElbowroomMetres - gap) : 0f;
            before += Maths.Level(his - target).Length() < SecondRowMetres ? 1 : 0;
        }

        return distance < SecondRowMetres && before >= FirstRowSeats ? value - 1.1f : value;
    }

    private Vector3? FindPlace(EnemyAI enemy, Vector3 from, Vector3 target, float least)
    {
        Vector3? best = null;
        for (int i = 0; i < Directions; i++)
        {
            Vector3 direction = Vector3.Transform(Vector3.UnitZ, Maths.Turn(_sight.Yaw + Side * (2f * i / (Directions - 1) - 1f)));
            foreach (float row in s_rows)
            {
                Vector3 place = target + direction * row;
                float value = ValueOf(enemy, place, target) - WayCost * Maths.Level(place - from).Length() - (_sight.IsCrossed(from, place, target) ? 1.5f : 0f);
                if (value > least && CanStand(ref place, from, target))
                {
                    (best, least) = (place, value);
                }
            }
        }

        return best;
    }

    /// <summary>A step for its own sake: of a few spots around him the one that shows him best.</summary>
    private Vector3 FindStep(EnemyAI enemy, Vector3 from, Vector3 target, float own)
    {
        Vector3 best = from;
        float most = MathF.Min(own, BadPlace) - 1f, start = host.Chance.Between(0f, 360f);
        for (int i = 0; i < 5; i++)
        {
            Vector3 place = from + Vector3.Transform(Vector3.UnitZ, Maths.Turn(start + 72f * i)) * StrollWay;
            float value = ValueOf(enemy, place, target);
            if (value > most && CanStand(ref place, from, target))
            {
                (best, most) = (place, value);
            }
        }

        return best;
    }

    /// <summary>A place must lie on firm ground that he can get to, and see the player.</summary>
    private bool CanStand(ref Vector3 place, Vector3 from, Vector3 target)
    {
        if (!host.Navigation.Nearest(place, 0.5f, out Vector3 ground) || !host.Navigation.CanReach(from, ground))
        {
            return false;
        }

        place = ground;
        Vector3 eyes = ground + Vector3.UnitY * 1.4f, way = target + Vector3.UnitY * 1.2f - eyes;
        return !host.Physics.Ray(eyes, Maths.Normalize(way), way.Length(), Layers.Closed, out _);
    }

    private bool IsCrowded(EnemyAI enemy, Vector3 place)
    {
        foreach (EnemyAI other in _waiting)
        {
            if (other != enemy && other.Object.Id < enemy.Object.Id && Vector3.DistanceSquared(other.Transform.Position, place) < CrowdedMetres * CrowdedMetres)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Where one of them stands or goes.</summary>
    private sealed class Post
    {
        public Vector3 Goal;
        public float Speed;
        public bool IsGoing;

        /// <summary>Whether he is among those who wait.</summary>
        public bool IsTaken;
        public double RestUntil;
        public double GiveUpAt;

        public void Go(Vector3 goal, float speed, double now, float way)
        {
            (Goal, Speed, IsGoing) = (goal, speed, true);
            GiveUpAt = now + 1.0 + 1.6 * way / speed;
        }
    }

    /// <summary>The picture to which the camera is on its way, seen from above.</summary>
    private readonly record struct Sight(Vector3 Lens, float Yaw, float HalfWidth)
    {
        private const float FarthestLens = 6f, LeastLens = 2.5f, PlayerWidth = 0.04f;

        private Vector3 Ahead => Vector3.Transform(Vector3.UnitZ, Maths.Turn(Yaw));

        private Vector3 Aside => Vector3.Transform(Vector3.UnitX, Maths.Turn(Yaw));

        public static Sight From(Vector3 player, float? turnsTo, SceneCamera? camera)
        {
            float yaw = turnsTo ?? camera?.Transform.Yaw ?? 0f;
            float distance = camera == null ? LeastLens : Math.Clamp(Maths.Level(camera.Transform.Position - player).Length(), LeastLens, FarthestLens);
            float half = MathF.Tan((camera?.FieldOfView ?? 60f) * 0.5f * Maths.DegreesToRadians) * 16f / 9f;
            return new Sight(player - Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw)) * distance, yaw, half);
        }

        /// <summary>From 0 at the left edge to 1 at the right one.</summary>
        public float Across(Vector3 place)
        {
            Vector3 way = place - Lens;
            float depth = Vector3.Dot(way, Ahead);
            return depth < 0.3f ? -1f : 0.5f + Vector3.Dot(way, Aside) / (depth * 2f * HalfWidth);
        }

        public bool Shows(Vector3 place) => Across(place) is > PictureEdge and < 1f - PictureEdge;

        public bool IsHiddenBehind(Vector3 place, Vector3 player) =>
            MathF.Abs(Across(place) - Across(player)) < PlayerWidth && Vector3.Dot(place - player, Ahead) > 0f;

        /// <summary>Whether a way leads between lens and player.</summary>
        public bool IsCrossed(Vector3 from, Vector3 to, Vector3 player) => Cross(from, to, Lens, player);
    }
}
