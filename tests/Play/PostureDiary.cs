/*
 * Samples the world at most about ten times a second of real time and tallies poses and positions
 * that look wrong. On a frame that is due, Write takes one kind of look: at a walk when the player
 * goes somewhere with combat mode off, otherwise at a fight if one is on. Both kinds raise
 * counters and, through Note, fill a dictionary of findings keyed by their wording, from which
 * Pages makes the report. The lists of bodies and figures are refilled for a new look, and
 * LookRound needs the bodies gathered and filtered before it runs.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Player;

namespace Corvane.Play;

/// <summary>Writes down how those hold themselves who fight: who stands there at ease, whose feet don't carry him, and who stands in whom.</summary>
public sealed class PostureDiary(Host host)
{
    /// <summary>
    /// Seconds from one look to the earliest next one. Pages also multiplies looks by it, so 50
    /// looks read as 5 s; changing it keeps both in step.
    /// </summary>
    private const double Between = 0.1;

    /// <summary>Hips as high as this share of a body stand on straight legs, and hands that hang end as far below the shoulders.</summary>
    private const float StraightLegs = 0.525f, HangingHands = 0.3f;

    /// <summary>Somebody whose weight is so many metres beside his feet would fall, and farther for each metre a second that he goes.</summary>
    private const float Falls = 0.28f, FallsWhenGoing = 0.08f;

    /// <summary>
    /// All in metres. TooNear and InTheRing are measured on the level, FaceToFace straight through
    /// space from head to head.
    /// </summary>
    private const float TooNear = 0.45f, FaceToFace = 0.42f, InTheRing = 1f;

    /// <summary>Faster he goes somewhere; and whoever is so near him and so little beside him in the picture makes one clump with him.</summary>
    private const float Goes = 1.2f, Clump = 2.2f, Widths = 0.45f;

    /// <summary>
    /// The key is the whole wording of a finding, so anything that varies from look to look, such
    /// as a distance, would split one finding into many if put into it.
    /// </summary>
    private readonly Dictionary<string, (int Count, string First)> _found = [];
    private readonly List<FighterBody> _bodies = [];
    private readonly ShownApart _apart = new();
    private readonly List<PersonFigure> _figures = [];
    private double _next;
    private int _walks, _clumps;
    /// <summary>
    /// These count sightings, not persons: three fighters who stay up through ten looks make 30
    /// people, which is what the shares at ease and off balance are taken from.
    /// </summary>
    private int _looks, _people, _atEase, _unbalanced, _pairs, _faces;

    /// <summary>How many have been seen at ease and off balance, which a script can wait for.</summary>
    public int Idle => _atEase;

    public int Unbalanced => _unbalanced;

    /// <summary>
    /// Grows at every look for as long as two stand in each other, so one long overlap adds many.
    /// </summary>
    public int Pairs => _pairs;

    /// <summary>What was noted last.</summary>
    public string Last { get; private set; } = "";

    /// <summary>
    /// Divisors are held at 1 or more, so a diary without any looks gives zeros instead of a
    /// division by zero. Findings follow with the most frequent first, each with the name and time
    /// of its first sighting.
    /// </summary>
    public string Pages => string.Create(CultureInfo.InvariantCulture, $"{_looks * Between:0} s of fights, {_people} people: at ease {100.0 * _atEase / Math.Max(1, _people):0.0} %, off balance {100.0 * _unbalanced / Math.Max(1, _people):0.00} %, {(double)_pairs / Math.Max(1, _looks):0.000} pairs in each other, face in face {100.0 * _faces / Math.Max(1, _looks):0.0} %; {_walks * Between:0} s of walks, clumps {100.0 * _clumps / Math.Max(1, _walks):0.0} %")
        + Environment.NewLine + string.Join(Environment.NewLine, _found.OrderByDescending(static found => found.Value.Count).Select(static found => $"{found.Value.Count,5}  {found.Key}  ({found.Value.First})"));

    /// <summary>Called after each frame.</summary>
    public void Write()
    {
        // Stands before the test for a fight and returns, so a player who moves fast while combat
        // mode is off is judged as walking even if the enemies' manager says a fight is on. A
        // missing combat service counts as combat mode off.
        if (host.Time.RealNow >= _next && host.World.Find<PlayerManager>() is { Speed: > Goes } walker && host.Cameras.Main is { } lens && host.Services.Resolve<ICombatModeService>() is not { IsCombatModeEnabled: true })
        {
            _next = host.Time.RealNow + Between;
            LookAtWalk(walker, lens.View.Position);
            return;
        }

        // When nothing is worth a look, _next stays as it is, so the first frame of a new fight or
        // walk is looked at without delay. The intro of combat mode is left out.
        if (host.Time.RealNow < _next || !(host.World.Find<EnemyAIManager>() is { IsFightOn: true } || host.Services.Resolve<ICombatModeService>() is { IsCombatModeEnabled: true, IsInCombatIntro: false }))
        {
            return;
        }

        _next = host.Time.RealNow + Between;
        _looks++;
        _bodies.Clear();
        host.World.FindAll(_bodies);
        // Keeps active bodies with a ClipPlayer within 12 m of the player. Look, HeadOf and the
        // notes below take the ClipPlayer for granted, so this filter must come before them.
        _bodies.RemoveAll(body => !body.IsActiveAndEnabled || body.Get<ClipPlayer>() == null || host.World.Find<PlayerManager>() is not { } player || Vector3.Distance(player.Transform.Position, body.Transform.Position) > 12f);
        LookRound(host.World.Find<PlayerManager>()!);
        // Runs before the pairs are compared, because HeadOf adds ShownAside to where a head is.
        _apart.Begin();
        _bodies.ForEach(_apart.Add);
        _apart.Move((float)Between);
        for (int i = 0; i < _bodies.Count; i++)
        {
            FighterBody body = _bodies[i];
            // Whoever lies down or is in a paired move is meant to be close to another or out of
            // balance, so he is neither counted nor judged.
            if (body.IsDown || body.State == FighterState.Paired)
            {
                continue;
            }

            _people++;
            Look(body, body.Get<ClipPlayer>()!);
            // Starting behind i meets two fighters once and nobody with himself. The second one's
            // state is tested again here, as the loop has so far sifted the first one alone.
            for (int j = i + 1; j < _bodies.Count; j++)
            {
                Vector3 between = _bodies[j].Transform.Position - body.Transform.Position;
                // The difference in height keeps fighters on separate levels, such as one on a
                // ledge above another, from counting as a pair.
                if (!_bodies[j].IsDown && _bodies[j].State != FighterState.Paired && MathF.Abs(between.Y) < 0.6f && Maths.Level(between).Length() < TooNear)
                {
                    _pairs++;
                    Note($"pair {NameOf(body)} {body.State} {NameOf(_bodies[j])} {_bodies[j].State}", body);
                }

                if (!_bodies[j].IsDown && _bodies[j].State != FighterState.Paired && Vector3.Distance(HeadOf(body), HeadOf(_bodies[j])) < FaceToFace)
                {
                    _faces++;
                    Note($"face in face {body.Get<ClipPlayer>()!.Current?.Clip?.Name ?? "gaits"} {_bodies[j].Get<ClipPlayer>()!.Current?.Clip?.Name ?? "gaits"}", body);
                }
            }
        }
    }

    /// <summary>Whoever doesn't fight has no business between those who do.</summary>
    private void LookRound(PlayerManager player)
    {
        _figures.Clear();
        host.World.FindAll(_figures);
        foreach (PersonFigure other in _figures)
        {
            // Figures that belong to a fighter are skipped. The ring is 1 m around any gathered
            // body, and that includes those who are down or paired, as they are sorted out later
            // than this.
            if (other is { IsActiveAndEnabled: true, Presence: > 0.5f } && other.Object.GetAbove<FighterBody>() == null && MathF.Abs(other.Transform.Position.Y - player.Transform.Position.Y) < 1f
                && _bodies.Exists(body => Maths.Level(body.Transform.Position - other.Transform.Position).Length() < InTheRing))
            {
                Note($"in the ring {other.Person} {other.Object.GetAbove<Game.Town.Crowd.AmbientNPC>()?.CurrentState}", other.Object.Name);
            }
        }
    }

    /// <summary>Whoever is seen before or right behind a player who goes somewhere makes one clump with him.</summary>
    private void LookAtWalk(PlayerManager player, Vector3 eye)
    {
        _walks++;
        _figures.Clear();
        host.World.FindAll(_figures);
        // Height is dropped from the line of sight, so a camera looking down steeply judges people
        // by their places on the ground.
        Vector3 place = player.Transform.Position, sight = Maths.Level(place - eye), ahead = Maths.Normalize(sight);
        bool isClump = false;
        foreach (PersonFigure other in _figures)
        {
            Vector3 way = Maths.Level(other.Transform.Position - eye), between = Maths.Level(other.Transform.Position - place);
            // Splits the way from the eye into depth along the line of sight and distance to the
            // side of it.
            float along = Vector3.Dot(way, ahead), aside = (way - ahead * along).Length();
            // The sideways distance is scaled to the player's depth, as the picture would show it.
            // With the player 4 m from the eye and somebody 5 m deep and 0.5 m aside, 0.5 * 4 / 5
            // = 0.4 is under 0.45, so they make a clump. Depth above 0.5 is tested first, which
            // drops people behind the eye and keeps the division from zero. The lower bound of
            // 0.05 drops a figure in the player's own place.
            if (other is { IsActiveAndEnabled: true, Presence: > 0.5f } && other.Transform.Position != place && MathF.Abs(other.Transform.Position.Y - place.Y) < 1f
                && between.Length() is > 0.05f and < Clump && along > 0.5f && aside * sight.Length() / along < Widths)
            {
                bool isFriend = other.Object.GetAbove<BaseCharacterAI>() != null;
                isClump = true;
                Note($"clump {(isFriend ? other.Object.GetAbove<BaseCharacterAI>()!.GetType().Name + " " + other.Object.GetAbove<BaseCharacterAI>()!.Name : other.Object.GetAbove<Game.Town.Crowd.AmbientNPC>() is { } passer ? "passer-by " + passer.CurrentState : "person")}{(between.Length() < TooNear ? " IN" : "")} {(along > sight.Length() ? "behind" : "before")}", other.Object.Name);
            }
        }

        // One look adds one at most, however many people stand in the clump, so the share in Pages
        // stays within 100 %.
        _clumps += isClump ? 1 : 0;
    }

    /// <summary>
    /// Judges one fighter from where his bones are in the current pose, for standing at ease and
    /// for balance. The two are independent, and one look can note both.
    /// </summary>
    private void Look(FighterBody body, ClipPlayer clips)
    {
        Vector3 At(Bone bone) => clips.PointAt(bone, Vector3.Zero);
        float height = clips.Height;
        Vector3 hips = At(Bone.Hips), neck = At(Bone.Neck), right = At(Bone.RightFoot), left = At(Bone.LeftFoot);
        // Measured from the higher hand, so one raised hand is enough not to be at ease.
        float hang = neck.Y - MathF.Max(At(Bone.RightHand).Y, At(Bone.LeftHand).Y);
        string clip = $"{clips.Current?.Clip?.Name ?? "gaits"}";
        string who = body.Get<BaseCharacterAI>() == null ? "player" : body.Get<Game.Fighters.Allies.AllyAI>() != null ? "friend" : "enemy";
        // HangingHands is in metres for a body of 1.75 m and grows with height. Such a body is at
        // ease with hips above 0.919 m and both hands more than 0.3 m below the neck.
        if (body.State == FighterState.Free && hips.Y - body.Transform.Position.Y > height * StraightLegs && hang > HangingHands * height / 1.75f)
        {
            _atEase++;
            Note($"at ease {who} {clip}", body);
        }

        Vector3 stride = Maths.Level(left - right), weight = Maths.Level((hips + neck) * 0.5f - right);
        // Finds the point nearest to the weight on the line between the feet; clamping keeps it
        // from going past either foot. With both feet in one spot the tiny divisor avoids a
        // division by zero and the right foot carries.
        Vector3 carried = right + stride * Maths.Clamp01(Vector3.Dot(weight, stride) / MathF.Max(1e-4f, stride.LengthSquared()));
        float speed = body.Get<CharacterBody>() is { } feet ? Maths.Level(feet.Velocity).Length() : 0f;
        // Speed widens what is allowed: 0.28 m standing, 0.52 m at 3 m/s. A dodge throws the
        // weight beyond the feet on purpose and is left out.
        if (body.State != FighterState.Dodging && Maths.Level((hips + neck) * 0.5f - carried).Length() > Falls + speed * FallsWhenGoing)
        {
            _unbalanced++;
            Note(string.Create(CultureInfo.InvariantCulture, $"off balance {who} {clip} {body.State}"), body);
        }
    }

    private void Note(string what, FighterBody body) => Note(what, NameOf(body));

    /// <summary>
    /// The name and time are kept from the first sighting while the count goes up, and Last takes
    /// the newest name.
    /// </summary>
    private void Note(string what, string name)
    {
        (int count, string first) = _found.GetValueOrDefault(what, (0, string.Create(CultureInfo.InvariantCulture, $"{name}, {host.Time.RealNow:0.0} s")));
        (_found[what], Last) = ((count + 1, first), $"{what}, {name}");
    }

    private static Vector3 HeadOf(FighterBody body) => body.Get<ClipPlayer>()!.PointAt(Bone.Head, Vector3.Zero) + body.ShownAside;

    private static string NameOf(FighterBody body) => body.Object.Name;
}
