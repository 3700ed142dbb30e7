using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Social;
using Corvane.Game.Talk.Files;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.Talk.Staging;

/// <content>Who takes part, and where everybody stands.</content>
public sealed partial class TalkStage
{
    /// <summary>Whoever is played comes to every scene in his own clothes.</summary>
    private const string Dressed = "people/dressed";

    private const float SitApart = 0.9f, Gap = 0.75f, FightApart = 2.5f;

    /// <summary>Two by themselves stand nearer to each other: so there is less of nothing between their faces.</summary>
    private const float PairApart = 1f;

    /// <summary>Nor do several stand like posts: some shoulder to shoulder, some farther apart.</summary>
    private static readonly float[] s_apart = [0.82f, 1.02f, 0.88f];

    /// <summary>Degrees that people who talk stand open towards the camera's side: one sees their chests and hands, and no row of sleeves.</summary>
    private const float Open = 30f;

    /// <summary>From the town no room is nearer, and a room that nobody is in isn't there: then they talk where they stand.</summary>
    private const float SetWithin = 1000f;

    /// <summary>What the player sits on for the talk.</summary>
    private SceneObject? _stool;
    private bool _isOnBench;

    /// <param name="Along">How far along the line he stands.</param>
    private readonly record struct Role(string Person, string Body, bool Sits, float Along, Transform? Known);

    private bool FindGround(DialogueTree tree, TalkScript talk, PlayerManager player, out List<Role> roles)
    {
        roles = RolesOf(tree, talk);
        if (talk.Set is { } place && Maths.Level(place.At - player.Transform.Position).Length() < SetWithin)
        {
            return Build(place, player, roles);
        }

        string played = player.character?.characterId ?? "";
        int own = roles.FindIndex(role => role.Person == played);
        own = own >= 0 ? own : roles.FindIndex(role => role.Person == "arga");
        if (roles.Count == 0)
        {
            return false;
        }

        if (own >= 0)
        {
            roles[own] = roles[own] with { Known = player.Transform };
            if (roles[own].Person != played && tree.Find(roles[own].Person) is { } hero)
            {
                // Whoever is played speaks for the hero, and under his own name.
                tree.Add(hero with { Name = _talks.NameOf(played) });
            }
        }

        if (KeepSeats(player, talk, roles))
        {
            return true;
        }

        // Somebody of the town stays where he is; the player comes to him.
        int host = roles.FindIndex(role => role.Known != null && role.Known != player.Transform);
        Vector3 around = host >= 0 ? roles[host].Known!.Position : player.Transform.Position;
        if (TakeBench(around, player, roles))
        {
            return true;
        }

        float[] line = [.. roles.Select(role => role.Along)];
        bool[] sits = [.. roles.Select(static role => role.Sits)];
        if (talk.Views.TryGetValue(Widest, out TalkView? view))
        {
            // The place of the widest picture was chosen: everybody stands so that it shows them, where there is room for that.
            Vector3 chosen = Maths.Normalize(Maths.Level(view.From - view.On));
            if (_ground.Find(around, line, sits, host, chosen, true, Known(roles), player.Transform.Position, _marks, out _freeSide))
            {
                return true;
            }
        }

        Vector3 before = Host.Cameras.Main is { } camera ? Maths.Normalize(Maths.Level(camera.Transform.Position - around)) : -player.Transform.Forward;
        if (_ground.Find(around, line, sits, host, before, false, Known(roles), player.Transform.Position, _marks, out _freeSide))
        {
            return true;
        }

        if (host < 0)
        {
            return false;
        }

        // Behind drums or a desk there is no room for others: he gets up and comes to the player.
        roles[host] = roles[host] with { Known = null };
        return _ground.Find(player.Transform.Position, line, sits, -1, before, false, Known(roles), player.Transform.Position, _marks, out _freeSide);
    }

    private static List<Transform> Known(List<Role> roles) => [.. roles.Select(static role => role.Known).OfType<Transform>()];

    /// <summary>Those found there from left to right; whoever comes later takes a gap, or the end of the line.</summary>
    private List<Role> RolesOf(DialogueTree tree, TalkScript talk)
    {
        var roles = new List<Role>();
        Queue<string> later = new(TalkTeam.Of(talk).Where(person => !talk.People.Exists(mark => mark?.Person == person) && BodyOf(tree, person).Length > 0 && !IsOnlyHeard(talk, person)));
        float along = 0f;
        bool isFirst = true, sat = false;
        foreach (PersonMark? mark in talk.People)
        {
            string person = mark?.Person ?? (later.Count > 0 ? later.Dequeue() : "");
            if (person.Length == 0)
            {
                along += Gap;
                continue;
            }

            if (BodyOf(tree, person).Length == 0)
            {
                continue;
            }

            bool sits = mark?.Sits == true;
            along += isFirst ? 0f : talk.Kind == TalkKind.Fight ? FightApart : sits && sat ? SitApart : StageGround.Apart;
            (isFirst, sat) = (false, sits);
            roles.Add(new Role(person, BodyOf(tree, person), sits, along, tree.Find(person)?.Transform));
        }

        while (later.TryDequeue(out string? person))
        {
            along += isFirst ? 0f : StageGround.Apart;
            isFirst = false;
            roles.Add(new Role(person, BodyOf(tree, person), false, along, tree.Find(person)?.Transform));
        }

        if (roles is [_, { Along: StageGround.Apart } second])
        {
            roles[1] = second with { Along = PairApart };
        }
        else if (roles.Count > 2 && talk.Kind == TalkKind.Scene)
        {
            float nearer = 0f;
            for (int i = 1; i < roles.Count; i++)
            {
                // Gaps that the talk asks for stay.
                bool sit = roles[i].Sits && roles[i - 1].Sits;
                nearer += sit ? 0f : StageGround.Apart - s_apart[i % s_apart.Length];
                roles[i] = roles[i] with { Along = roles[i].Along - nearer };
            }
        }

        return roles;
    }

    /// <summary>On the phone, from a window, behind a hedge: with a voice alone one needs no place.</summary>
    private static bool IsOnlyHeard(TalkScript talk, string person) => !talk.Rows.Exists(row =>
        row.Others.Any(mark => mark.Person == person)
        || (row.Who == person && !IsOnPhone(row) && (row.Speaker.Gesture.Length > 0 || row.Speaker.Thing.Length > 0 || row.IsTurn)));

    /// <summary>Whoever is only heard, or read, is elsewhere: phone_joko shows what Joko has written.</summary>
    private static bool IsOnPhone(TalkRow row) => row.Speaker.Thing == "phone" || row.Speaker.Thing.StartsWith("phone_", StringComparison.Ordinal);

    private static string BodyOf(DialogueTree tree, string person) => tree.Find(person)?.Portrait ?? "";

    /// <summary>Whoever cheers or waves in the street all day doesn't do it through a whole talk, whatever he hears: a raised arm is a gesture there.</summary>
    private static readonly IReadOnlyDictionary<string, string> s_calm = new Dictionary<string, string>
    {
        ["stand_cheer"] = "stand_hips", ["stand_fist"] = "stand_hips", ["stand_wave"] = "stand_rest", ["stand_hair"] = "stand_hips",
    };

    private StageActor Enter(in Role role, Vector3 mark, PlayerManager player)
    {
        SceneObject body;
        if (role.Known == null)
        {
            body = World.Create(role.Person, scene: World.Persistent, active: false);
            body.Layer = Layers.Crowd;
            ClipPlayer clips = body.Add<ClipPlayer>();
            bool isPlayer = role.Person == player.character?.characterId && Host.Assets.Has<Template>(Dressed);
            PersonFigure figure = isPlayer ? World.Copy(Host.Assets.Get<Template>(Dressed)!, body.Transform, active: true).Get<PersonFigure>()! : body.Add<PersonFigure>();
            figure.Person = role.Body;
            if (!isPlayer)
            {
                Host.Services.Resolve<SkinManager>()?.Dress(figure);
            }

            body.Transform.Position = mark;
            body.SetActive(true);
            string standing = Host.Assets.Get<PersonModel>(role.Body)?.Standing ?? "idle";
            standing = s_calm.GetValueOrDefault(standing, standing);
            SimpleClipPlayer rest = body.Add<SimpleClipPlayer>();
            rest.SetAnimationClip(new ClipTransition(Stances.IsTaken(Host, clips, standing) ? Stances.Choose(Host, clips) : Host.Animation.ClipOf(standing), 0f));
            rest.Play();
        }
        else
        {
            body = role.Known.Object;
            if (body == player.Object && !_staysSeated)
            {
                player.Teleport(mark, player.Transform.Rotation);

                // Whoever comes running leans into his curve. Standing so, he would have his hand beside what it holds.
                player.Animator?.ResetModelLean();
            }
        }

        StageActor actor = body.Add<StageActor>();
        (actor.Person, actor.IsGuest, actor.IsCut) = (role.Person, role.Known == null, IsCut);
        actor.Played = body == player.Object && _talk!.Kind == TalkKind.Scene ? player : null;
        if (role.Sits)
        {
            Seat(actor, mark);
        }

        return actor;
    }

    /// <summary>Lets somebody sit there. Where nothing to sit on stands he gets a stool; a place that was built for the talk, with a mark for each of them, has its own seats.</summary>
    private void Seat(StageActor actor, Vector3 mark)
    {
        actor.IsSitting = true;
        if (_staysSeated)
        {
            return;
        }

        bool needsStool = _set is not { marks.Count: > 0 } && !HasSeat(mark);
        if (_players.PlayerManager is { } player && player.Object == actor.Object)
        {
            _stool = needsStool ? StageActor.AddStool(actor.Transform) : null;
            _isOnBench = _stool == null;
            player.SitOnChairImmediate(actor.Transform);
        }
        else
        {
            actor.Sit(mark, needsStool);
        }
    }

    /// <summary>The player gets up by himself after the talk, and leaves nothing behind.</summary>
    private void RisePlayer()
    {
        _staysSeated = false;
        _bench = null;
        if (_isOnBench)
        {
            _isOnBench = false;
            _players.PlayerManager?.StandUp(null);
        }

        if (_stool is { } stool)
        {
            _stool = null;
            _players.PlayerManager?.StandUp(stool.Destroy);
        }
    }

    /// <summary>Turns somebody towards the others, a little open to the camera.</summary>
    private void Face(StageActor actor)
    {
        if (_bench != null && actor.IsSitting)
        {
            actor.Turn(_bench.Yaw);
            return;
        }

        Vector3 others = Vector3.Zero;
        foreach (StageActor other in _actors)
        {
            others += other == actor ? Vector3.Zero : Maths.Normalize(Maths.Level(other.Transform.Position - actor.Transform.Position));
        }

        Vector3 way = others.LengthSquared() > 0.2f ? Maths.Normalize(others) : _freeSide;
        float yaw = Maths.MoveTowardAngle(Maths.Yaw(way), Maths.Yaw(_freeSide), Open);
        actor.Turn(yaw);
    }
}
