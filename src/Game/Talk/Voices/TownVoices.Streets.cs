using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Gangs;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Talk.Voices;

/// <content>What is heard in passing.</content>
public sealed partial class TownVoices
{
    private const float InPassing = 4.5f, CryReach = 40f, AtCart = 2f;

    /// <summary>How often somebody speaks whom one passes, and how often a vendor cries.</summary>
    private const float ShareSpeaking = 0.7f, ShareCrying = 0.04f;

    /// <summary>How often it is about the rain, as long as it rains.</summary>
    private const float ShareOnRain = 0.6f;

    /// <summary>So far from its corners people know a gang's colours.</summary>
    private const float Neighbourhood = 60f;

    private readonly string[,] _districts = new string[16, 4];
    private AmbientNPC? _passed;

    private void ListenInStreet(Vector3 place)
    {
        if (Nearest(place, InPassing) is { } passer)
        {
            if (passer != _passed)
            {
                _passed = passer;
                if (Host.ShowChance.Happens(ShareSpeaking) && !RemarkColours(place, passer) && !RemarkRain(passer) && !TellNews(passer) && DistrictTalk(place) is { } talk)
                {
                    Say(talk, "", passer);
                }
            }
        }
        else if (Host.ShowChance.Happens(ShareCrying))
        {
            CryFromCart(place);
        }
    }

    private bool RemarkRain(AmbientNPC passer) => _weather.IsRaining && Host.ShowChance.Happens(ShareOnRain) && Say("street_rain", "", passer);

    /// <summary>Whoever walks about in a gang's clothes hears of it, near its own corners and near those of others.</summary>
    private bool RemarkColours(Vector3 place, AmbientNPC passer)
    {
        CharacterFaction worn = _wardrobe.WornColours;
        if (worn == CharacterFaction.None)
        {
            return false;
        }

        TownPlaces.Ground? nearest = null;
        float least = Neighbourhood * Neighbourhood;
        foreach (TownPlaces.Ground ground in _town.Places.gangs)
        {
            if (Vector3.DistanceSquared(ground.position, place) is var distance && distance < least)
            {
                (nearest, least) = (ground, distance);
            }
        }

        return nearest != null && Say("colours", GangFactionMap.ToFaction(nearest.gang) == worn ? "own" : "rival", passer);
    }

    /// <summary>Each cart has a tune of its own, and an hour for it.</summary>
    private void CryFromCart(Vector3 place)
    {
        int cart = -1;
        foreach (TownPlaces.Rest rest in _town.Places.rests)
        {
            if (rest is not { kind: "sell", trade: "cart" })
            {
                continue;
            }

            cart++;
            if (Vector3.DistanceSquared(rest.position, place) < CryReach * CryReach && _talks.Find("cries") is { } cries
                && cries.Rows[cart % cries.Rows.Count] is var cry && IsHour(cry.When) && Nearest(rest.position, AtCart) != null)
            {
                Say(cry, rest.position);
                return;
            }
        }
    }

    private bool IsHour(string when) => Enum.TryParse(when, true, out TimeOfDay hour) ? hour == _time.CurrentTimeOfDay : when == "rain" ? _weather.IsRaining : _talks.Holds(when);

    /// <summary>What is said in this part of the town at this hour.</summary>
    private string? DistrictTalk(Vector3 place)
    {
        for (int i = 0; i < _town.Places.chunks.Count; i++)
        {
            TownPlaces.Chunk chunk = _town.Places.chunks[i];
            if (!chunk.apart && new Box(chunk.min, chunk.max).ClosestPoint(place) is var nearest && Maths.Level(nearest - place) == Vector3.Zero)
            {
                return _districts[i, (int)_time.CurrentTimeOfDay] ??= $"town_{chunk.name}_{_time.CurrentTimeOfDay.ToString().ToLowerInvariant()}";
            }
        }

        return null;
    }
}
