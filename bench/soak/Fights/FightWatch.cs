/*
 * Judges a fight by what its enemies do from frame to frame: who strikes when, who stands idle,
 * who falls or overlaps, and how those who wait move around the player. Look has to be called once
 * a frame; it compares each enemy with what was remembered of him and adds to running totals.
 * IsFair and ToString read those totals. Break only restarts the clocks between blows, so gaps,
 * complaints and shares run on over several fights.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Soak.Fights;

/// <summary>Watches a fight frame by frame and tells what a player would complain about.</summary>
internal sealed class FightWatch(Host host, float longestIdle = 10f)
{
    private const float MovedBy = 0.3f, DeepestFall = 1.5f, Touching = 0.45f, Nearest = 3.6f, Farthest = 7.4f, ShortestGap = 2.45f, LongestPeace = 15f;

    private readonly Dictionary<EnemyAI, Watched> _watched = [];
    private readonly List<float> _gaps = [];
    private double _lastSwing = double.NegativeInfinity;
    private double _peaceSince = double.NaN;
    private double _turnedBy;
    private int _waiting, _seen, _walking, _placed, _overlaps, _frames;
    private int _most;

    public List<string> Complaints { get; } = [];

    public int Swings { get; private set; }

    /// <summary>Nobody is struck twice at once, or without time in between.</summary>
    public bool IsFair => _most <= 1 && Complaints.Count == 0 && (_gaps.Count == 0 || _gaps.Min() >= ShortestGap);

    /// <summary>The next fight has nothing to do with this one.</summary>
    public void Break() => (_lastSwing, _peaceSince) = (double.NegativeInfinity, double.NaN);

    public void Look(IReadOnlyList<EnemyAI> enemies, PlayerManager player)
    {
        double now = host.Time.Now;
        float frame = host.Time.FrameTime;
        _frames++;
        int swinging = 0;
        // The clock stands at now as long as somebody attacks or throws, and starts here after
        // Break. An empty list counts as peace too.
        _peaceSince = double.IsNaN(_peaceSince) || enemies.Any(enemy => enemy.CurrentState is EnemyAI.State.Attacking or EnemyAI.State.Throwing) ? now : _peaceSince;
        if (now - _peaceSince > LongestPeace)
        {
            // Started again, so a lasting peace is told every 15 s and not in each frame.
            _peaceSince = now;
            Complaints.Add($"nobody has struck for {LongestPeace} s: {string.Join(", ", enemies.Select(enemy => $"{enemy.Name} {enemy.CurrentState} at {enemy.Transform.Position}"))}");
        }

        for (int i = 0; i < enemies.Count; i++)
        {
            EnemyAI enemy = enemies[i];
            if (!_watched.TryGetValue(enemy, out Watched? before))
            {
                // Whoever is first seen in the middle of an attack is remembered as attacking, so
                // that blow isn't counted.
                _watched.Add(enemy, before = new Watched { State = enemy.CurrentState, Place = enemy.Transform.Position, Since = now });
            }

            Vector3 place = enemy.Transform.Position, way = Maths.Level(place - player.Transform.Position);
            bool isSwinging = enemy.CurrentState == EnemyAI.State.Attacking;
            swinging += isSwinging ? 1 : 0;
            // Only the change into an attack counts as a blow. This has to stand before the
            // remembered state is renewed below.
            if (isSwinging && before.State != EnemyAI.State.Attacking)
            {
                Swings++;
                // The first blow, also after Break, has an infinite gap, which becomes 99 and so
                // can't spoil the shortest one. Two enemies who start in the same frame give a gap
                // of 0.
                _gaps.Add((float)Math.Min(99.0, now - _lastSwing));
                _lastSwing = now;
            }

            // The place is renewed only here, so slow steps add up: 0.1 m a second passes 0.3 m
            // after some three seconds and counts as doing something. The dead, and those who
            // can't act, are never idle.
            if (enemy.CurrentState != before.State || Vector3.Distance(place, before.Place) > MovedBy || enemy.IsGesturing || enemy.IsDead || !enemy.CanPerformCombatActions())
            {
                (before.State, before.Place, before.Since, before.IsTold) = (enemy.CurrentState, place, now, false);
            }
            else if (now - before.Since > longestIdle && !before.IsTold)
            {
                // Told once for each idle spell; the branch above clears it.
                before.IsTold = true;
                Complaints.Add($"{enemy.Name} does nothing ({enemy.CurrentState}) at {place}, {way.Length():0.0} m from the player");
            }

            // The limit is -3 - 1.5 = -4.5 m at first. After the complaint it is the lowest float,
            // which nothing falls below, so each enemy is told of once.
            if (!enemy.IsDead && place.Y < before.Lowest - DeepestFall)
            {
                before.Lowest = float.MinValue;
                Complaints.Add($"{enemy.Name} has fallen out of the town at {place}");
            }

            // Starting behind i takes each pair once.
            for (int j = i + 1; j < enemies.Count; j++)
            {
                bool touches = !enemy.IsKnockedDown && !enemies[j].IsKnockedDown && Vector3.Distance(place, enemies[j].Transform.Position) < Touching;
                _overlaps += touches ? 1 : 0;
            }

            // Joined is the last moment at which he wasn't circling, so the first four seconds, in
            // which he still finds his place, aren't judged.
            if (enemy.CurrentState == EnemyAI.State.Circling && now - before.Joined > 4.0)
            {
                _waiting++;
                _seen += enemy.IsVisibleToCamera(host.Cameras.Main) ? 1 : 0;
                _walking += enemy.PlanarVelocity.Length() > 0.3f ? 1 : 0;
                _placed += way.Length() is > Nearest and < Farthest ? 1 : 0;
                float yaw = Maths.Yaw(way);
                // The angle is seen from the player, so it also changes when the player walks. The
                // first judged frame has no angle before it and adds 0, as does a frame without
                // length.
                _turnedBy += before.HasYaw && frame > 0f ? MathF.Abs(Maths.DeltaAngle(before.Yaw, yaw)) / frame : 0f;
                (before.Yaw, before.HasYaw) = (yaw, true);
            }
            else
            {
                // A pause in waiting must not count as one big turn.
                before.HasYaw = false;
                before.Joined = enemy.CurrentState == EnemyAI.State.Circling ? before.Joined : now;
            }
        }

        _most = Math.Max(_most, swinging);
    }

    public override string ToString()
    {
        // All shares are of the enemy frames in _waiting; nobody waiting gives 0 instead of a
        // division by zero.
        float Share(int part) => _waiting == 0 ? 0f : 100f * part / _waiting;
        // Sorted in place, for the shortest gap and the middle one; IsFair doesn't depend on the
        // order. Touching is counted in pairs a frame, so two pairs touching all the time give 200
        // %.
        _gaps.Sort();
        return FormattableString.Invariant(
            $"{Swings} blows, at most {_most} at once, starts {(_gaps.Count == 0 ? 0f : _gaps[0]):0.0} s apart or more, {(_gaps.Count == 0 ? 0f : _gaps[_gaps.Count / 2]):0.0} s mostly; of those who wait {Share(_seen):0} % are seen, {Share(_placed):0} % stand right, {Share(_walking):0} % walk, {(_waiting == 0 ? 0.0 : _turnedBy / _waiting):0} degrees a second around the player; {100f * _overlaps / Math.Max(1, _frames):0.0} % touch");
    }

    private sealed class Watched
    {
        public EnemyAI.State State;
        public Vector3 Place;
        public double Since;
        public double Joined;
        public bool IsTold;

        /// <summary>Nobody falls below the lowest ground of the town.</summary>
        public float Lowest = -3f;
        public bool HasYaw;
        public float Yaw;
    }
}
