using System.Numerics;
using Corvane.Engine.Graphics;
using Corvane.Game.Talk.Files;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Talk.Voices;

/// <content>What strangers say to whoever speaks to them.</content>
public sealed partial class TownVoices
{
    private const string Asked = "asked", Beside = "beside", Always = "always", Anybody = "passer";

    /// <summary>He says what he hasn't said for longest of all that fits him, what he does and where he is.</summary>
    /// <returns>False where nobody would listen.</returns>
    public bool Answer(PersonFigure person)
    {
        AmbientNPC? passer = person.Get<AmbientNPC>();
        TalkPerson? named = NamedOf(person.Person);
        string doing = DoingOf(person, passer), room = person.GetAbove<RoomPeople>(true) is { } inside ? TalkOf(inside) : "";
        if (IsBusy || (OldestOf(LinesHere()) ?? OldestOf(_talks.Find(Asked)?.Rows.Where(static line => line.Who == Anybody) ?? [])) is not { } answer)
        {
            return false;
        }

        _saidAt[answer] = Time.Now;
        _talks.Say(answer.Who == Anybody && passer == null && named != null ? answer.As(named.Id) : answer, person.Transform.Position);
        passer?.Answer();
        return true;

        IEnumerable<TalkRow> LinesHere()
        {
            // Whoever has a name has words of his own.
            TalkRow[] own = passer == null && named != null ? [.. _talks.LinesOf(Beside, named.Id)] : [];
            if (own.Length > 1)
            {
                return own;
            }

            IEnumerable<TalkRow> here = room.Length > 0 && _talks.MayPlay(room) ? _talks.Find(room)?.Rows.Where(line => _talks.Holds(line.When)) ?? [] : [];
            return own.Concat(here).Concat(_talks.Find(Asked)?.Rows.Where(line => line.When == doing || line.When == Always) ?? []).Where(line => own.Contains(line) || CanSay(person.Person, line.Who));
        }
    }

    private TalkRow? OldestOf(IEnumerable<TalkRow> lines) => lines.MinBy(line => _saidAt.GetValueOrDefault(line));

    private string DoingOf(PersonFigure person, AmbientNPC? passer) => Sells(person) ? "sells" : passer switch
    {
        { CurrentState: AmbientNPCState.Walking } => "walks",
        { CurrentState: AmbientNPCState.Chat } => "chats",
        { CurrentState: AmbientNPCState.Sit } => "sits",
        _ => person.IsSeated ? "sits" : "stands",
    };

    private bool Sells(PersonFigure person)
    {
        List<ShopCounter> counters = [];
        World.FindAll(counters);
        return counters.Exists(counter => counter.Keeper == person.Object);
    }

    /// <summary>The same for a cat or a hen at his feet.</summary>
    public bool IsAnsweredByAnimal(Vector3 place)
    {
        List<StreetAnimal> animals = [];
        World.FindAll(animals);
        return animals.Exists(animal => animal.Answer(place));
    }
}
