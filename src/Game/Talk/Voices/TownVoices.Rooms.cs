using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Town;

namespace Corvane.Game.Talk.Voices;

/// <content>What those say who spend their hours in a room, to whoever passes them there.</content>
public sealed partial class TownVoices
{
    /// <summary>A room is small: there only those speak whom one comes up to.</summary>
    private const float BesideInRoom = 2.5f;

    private readonly List<RoomPeople> _rooms = [];
    private readonly Dictionary<string, string> _roomTalks = [];
    private SceneObject? _passedInRoom;

    /// <returns>Whether somebody of a room stands beside the player.</returns>
    private bool ListenInRoom(Vector3 place)
    {
        _rooms.Clear();
        World.FindAll(_rooms);
        foreach (RoomPeople room in _rooms)
        {
            if (room.NearestTo(place, BesideInRoom) is not { } person)
            {
                continue;
            }

            if (person != _passedInRoom && Host.ShowChance.Happens(ShareSpeaking) && Choose(TalkOf(room), "", person.Get<PersonFigure>()?.Person ?? "") is { } line)
            {
                Say(line, person.Transform.Position);
            }

            _passedInRoom = person;
            return true;
        }

        _passedInRoom = null;
        return false;
    }

    /// <summary>Whoever is spoken to in a room says what he hasn't said for longest, and in the street what one says there.</summary>
    /// <returns>False where nobody stands who has anything to say.</returns>
    public bool Answer(Vector3 place, float within = BesideInRoom)
    {
        _rooms.Clear();
        World.FindAll(_rooms);
        foreach (RoomPeople room in _rooms)
        {
            string talk = TalkOf(room);
            if (room.NearestTo(place, within) is { } person && !IsBusy && _talks.MayPlay(talk) && _talks.Find(talk) is { } lines
                && lines.Rows.Where(line => _talks.Holds(line.When) && CanSay(person.Get<PersonFigure>()?.Person ?? "", line.Who)).MinBy(line => _saidAt.GetValueOrDefault(line)) is { } answer)
            {
                _saidAt[answer] = Time.Now;
                _talks.Say(answer, person.Transform.Position);
                return true;
            }
        }

        if (!IsBusy && Nearest(place, within) is { } passer && DistrictTalk(place) is { } street && Say(street, "", passer))
        {
            return true;
        }

        List<StreetAnimal> animals = [];
        World.FindAll(animals);
        return animals.Exists(animal => animal.Answer(place));
    }

    private string TalkOf(RoomPeople room)
    {
        string scene = room.Object.Scene.Name;
        if (!_roomTalks.TryGetValue(scene, out string? talk))
        {
            _roomTalks.Add(scene, talk = "room_" + scene);
        }

        return talk;
    }
}
