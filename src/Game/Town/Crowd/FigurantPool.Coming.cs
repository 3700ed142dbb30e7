using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

public sealed partial class FigurantPool
{
    /// <summary>Room between the first walkers of a street, or they would stand in each other's way for minutes.</summary>
    private const float ApartOnArrival = 3f;

    /// <summary>Metres a second from which on the player is on his way somewhere.</summary>
    private const float OnTheMove = 1f;

    /// <summary>Who walks on soon forgets the people behind him.</summary>
    private const float LeftBehind = 16f;

    /// <summary>Cosines of how far aside of his way a place may lie that counts as ahead.</summary>
    private const float AheadForRest = 0.75f, AheadForWalkers = 0.6f;

    /// <summary>Nearer than this a place before somebody on the move is in the picture, and nobody may come there; so most searches leave it out.</summary>
    private const float BeyondThePicture = 36f, ShareBeyond = 0.75f;

    /// <summary>From so far off one sees a keeper come out of the back room, and not out of the air.</summary>
    private const float BackRoomDistance = 17f;

    /// <summary>Whoever stands as near to a keeper's place as this wants something.</summary>
    private const float Customer = 3.6f;

    /// <summary>Nobody plays or chats so near to somebody whom the player looks for.</summary>
    private const float RoomForQuests = 5f, SameSeat = 1.1f;

    /// <summary>A shop out of sight counts as farther away than it is.</summary>
    private const float BehindTheBack = 0.6f;

    /// <summary>Metres a second at which nobody looks into shops, but ahead.</summary>
    private const float TooFastForShops = 6f;

    private readonly List<AmbientAnchorBase> _found = [];
    private readonly List<AnchorPlace> _anchors = [];
    private long _anchorsFound = -1;
    private Vector3 _playerBefore;
    private Vector3 _playerWay;
    private float _playerPace;
    private bool _seeksView;
    private (long Frame, bool SeeksView) _shopsAsked = (-1, false);
    private bool _isKeeperWanted;

    /// <summary>All places where people linger. None comes or goes within a frame, in which an arrival needs them forty times.</summary>
    private ReadOnlySpan<AnchorPlace> Anchors
    {
        get
        {
            if (_anchorsFound != Time.FrameNumber)
            {
                _anchorsFound = Time.FrameNumber;
                _found.Clear();
                _anchors.Clear();
                World.FindAll(_found);
                foreach (AmbientAnchorBase anchor in _found)
                {
                    _anchors.Add(new AnchorPlace(anchor, anchor.AnchorPosition));
                }
            }

            return CollectionsMarshal.AsSpan(_anchors);
        }
    }

    private readonly record struct AnchorPlace(AmbientAnchorBase Anchor, Vector3 Position);

    /// <summary>Where this search looks; nothing for all round.</summary>
    private Vector3 _ahead;

    private Vector3? Eye => Host.Cameras.Main?.Transform.Position;

    /// <summary>Most places are in sight or behind houses, so it looks at a few.</summary>
    private void TryToFind(Vector3 player)
    {
        for (int i = 0; i < Looks; i++)
        {
            _ahead = !Host.Chance.Happens(config!.aheadShare) ? Vector3.Zero
                : _playerWay != Vector3.Zero ? _playerWay
                : Host.Cameras.Main is { } camera ? Maths.Normalize(Maths.Level(camera.Transform.Forward)) : Vector3.Zero;

            // Far ahead of a fast player walkers are seen, and who sits is hidden by what he sits before.
            bool isFast = _playerPace > TooFastForShops;
            if ((isFast && TrySpawnWalker(player)) || TrySettle(player) || (!isFast && TrySpawnWalker(player)))
            {
                return;
            }
        }
    }

    private bool TrySpawnWalker(Vector3 player)
    {
        if (config == null || !HasRoom || !_settings.AmbientPedestrians)
        {
            return false;
        }

        Vector3 eye = Eye ?? player;

        // Whoever is on the move needs people where he is going to be.
        bool isAhead = !_isArriving && _playerWay != Vector3.Zero;
        (float nearest, float farthest) = _seeksView ? (config.nearestOnArrival, config.farthestOnArrival)
            : _isArriving ? (config.farthestOnArrival, config.figurantMaxSpawnDistance)
            : isAhead ? (config.openSpawnDistance, config.figurantCullDistance - 4f)
            : (config.figurantMinSpawnDistance, config.figurantMaxSpawnDistance);
        SpawnChoice choice = default;
        for (int i = 0; i < _paths.Managers.Count; i++)
        {
            _paths.Managers[i].OfferSpawnPoints(player, eye, nearest, farthest, _ahead, AheadForWalkers, ref choice);
        }

        if (choice.Waypoint is not { } start || IsSomebodyAt(start.Position, _isArriving ? ApartOnArrival : config.walkerSpawnSeparation) || !MayComeAt(start.Position, out bool isOpen) || !IsWorthwhile(start.Position, eye) || TakeSomebody(start.Object.Scene) is not { } person)
        {
            return false;
        }

        bool goesForward = choice.GoesForward(Host.Chance);
        SetOut(person, start.Position, choice.Path!, goesForward, isOpen);
        if (Host.Chance.Happens(config.companyShare))
        {
            BringFriends(person, choice.Path!, goesForward, isOpen);
        }

        return true;
    }

    private void SetOut(AmbientNPC person, Vector3 place, NPCPath path, bool goesForward, bool isOpen)
    {
        person.Transform.Position = place;
        person.Object.SetActive(true);
        person.Spawn(place, path.waypoints, goesForward, config!);
        person.Appear(isOpen ? config!.secondsToAppear : 0f);
    }

    private void BringFriends(AmbientNPC leader, NPCPath path, bool goesForward, bool isOpen)
    {
        int friends = Host.Chance.Happens(config!.threesShare) ? 2 : 1;
        for (int side = 1; friends > 0 && HasRoom && TakeSomebody(leader.Object.Scene) is { } friend; side = -side, friends--)
        {
            SetOut(friend, leader.Transform.Position + leader.Transform.Right * (side * AmbientNPC.Beside), path, goesForward, isOpen);
            if (friend.IsOld == leader.IsOld)
            {
                friend.Join(leader, side);
            }
        }
    }

    /// <summary>Whoever stops at an open shop isn't left alone with the goods: its keeper comes out of the back room, however many are out already.</summary>
    private bool TryToServe(Vector3 player)
    {
        if (_playerWay != Vector3.Zero)
        {
            return false;
        }

        foreach ((AmbientAnchorBase anchor, Vector3 place) in Anchors)
        {
            if (Vector3.DistanceSquared(place, player) < Customer * Customer && anchor is PoseAnchor { isStall: true, IsEmpty: true } shop && !IsShut(shop))
            {
                return Settle(shop, 1, true);
            }
        }

        return false;
    }

    /// <summary>
    /// Puts somebody behind the nearest counter without a keeper, before all where the player looks. From some way off he
    /// may be seen coming: he steps out of the back room.
    /// </summary>
    /// <param name="isWanted">Whether a shop near the player still waits for its keeper.</param>
    private bool TryOpenShop(Vector3 player, out bool isWanted)
    {
        // Looking at every shop takes long, and one that couldn't open just now can't open later in the same frame either.
        (long, bool) now = (Time.FrameNumber, _seeksView);
        if (_shopsAsked == now)
        {
            isWanted = _isKeeperWanted;
            return false;
        }

        bool hasOpened = TryOpenNearestShop(player, out isWanted);
        (_shopsAsked, _isKeeperWanted) = (hasOpened ? (-1, false) : now, isWanted);
        return hasOpened;
    }

    private bool TryOpenNearestShop(Vector3 player, out bool isWanted)
    {
        isWanted = false;
        if (KeepersOut >= MostKeepers || _playerPace > TooFastForShops)
        {
            return false;
        }

        // Whoever runs is past the nearest ones before they have opened.
        Vector3 eye = Eye ?? player, from = player + _playerWay * BackRoomDistance;
        PoseAnchor? chosen = null;
        float least = config!.pinnedRevealRadius;
        foreach ((AmbientAnchorBase anchor, Vector3 place) in Anchors)
        {
            float distance = Vector3.Distance(place, from);
            if (distance >= config.pinnedRevealRadius || anchor is not PoseAnchor { isStall: true, IsEmpty: true } shop || IsShut(shop))
            {
                continue;
            }

            isWanted = true;
            if (distance < least * BehindTheBack && !_sight.Sees(place))
            {
                distance /= BehindTheBack;
            }

            if (distance < least && MayComeAt(place, out bool isOpen, BackRoomDistance) && (isOpen || IsWorthwhile(place, eye)))
            {
                (chosen, least) = (shop, distance);
            }
        }

        return chosen != null && Settle(chosen, 1, _sight.Sees(chosen.AnchorPosition) && !_isArriving);
    }

    private int MostKeepers => (int)(config!.shopkeeperShare * config.MostAt(Period));

    private int KeepersOut
    {
        get
        {
            int count = 0;
            foreach (Figurant figurant in _out)
            {
                count += figurant.Person.PinnedAnchor is PoseAnchor { isStall: true } ? 1 : 0;
            }

            return count;
        }
    }

    /// <summary>Children are there before anybody else: there are few places to play, and later they could only come where nobody looks.</summary>
    private void FillGames(Vector3 player)
    {
        foreach ((AmbientAnchorBase anchor, Vector3 place) in Anchors)
        {
            if (anchor is PlayAnchor { IsEmpty: true } && !IsGettingWet(anchor) && !IsInTheWay(anchor) && ChildrenOut + 1 < config!.mostChildren && HasRoom
                && Vector3.Distance(place, player) is var distance && distance > config.nearestOnArrival && distance < config.openSpawnDistance)
            {
                Settle(anchor, Math.Min(config.mostChildren - ChildrenOut, Host.Chance.WholeThrough(anchor.FewestTogether, anchor.SlotCount)), false);
            }
        }
    }

    private int ChildrenOut
    {
        get
        {
            int count = 0;
            foreach (Figurant figurant in _out)
            {
                count += figurant.Person.IsChild ? 1 : 0;
            }

            return count;
        }
    }

    private bool IsShut(AmbientAnchorBase anchor) => anchor.IsLeft || (anchor is PoseAnchor { closesAtNight: true } && Period == TimeOfDay.Night);

    /// <summary>Whoever plays or chats in the open leaves room before those whom the player looks for, and whoever sits doesn't take their stool.</summary>
    private bool IsInTheWay(AmbientAnchorBase? anchor) => anchor is not (null or PoseAnchor { isStall: true })
        && (IsClosed(anchor.AnchorPosition) || _questWorld.IsSomebodyNear(anchor.AnchorPosition, anchor is PlayAnchor or ChatAnchor ? RoomForQuests : SameSeat));

    /// <summary>Lets people sit, chat or look into a shop at the next anchor that is empty and out of sight.</summary>
    private bool TrySettle(Vector3 player)
    {
        int most = config!.MostAt(Period), room = Math.Min((int)(config.restingShare * most) - RestingCount, most - Count);
        if (room <= 0)
        {
            return false;
        }

        if (TryOpenShop(player, out bool isWanted))
        {
            return true;
        }

        room -= isWanted ? MostKeepers - KeepersOut : 0;
        if (room <= 0 || !HasRoom)
        {
            return false;
        }

        (float nearest, float farthest) = _seeksView ? (config.nearestOnArrival, config.farthestOnArrival)
            : _isArriving ? (config.farthestOnArrival, config.pinnedRevealRadius)
            : (_ahead != Vector3.Zero && _playerWay != Vector3.Zero && Host.Chance.Happens(ShareBeyond) ? BeyondThePicture : config.figurantMinSpawnDistance, config.pinnedRevealRadius);
        AmbientAnchorBase? chosen = null;
        int offered = 0;
        bool isForChildren = ChildrenOut + 1 < config.mostChildren && Host.Chance.Happens(config.childrenShare);
        foreach ((AmbientAnchorBase anchor, Vector3 place) in Anchors)
        {
            // Most of them are too far away.
            float distance = Vector3.Distance(place, player);
            if (distance >= nearest && distance <= farthest && (isForChildren || Vector3.Dot(place - player, _ahead) >= (_ahead == Vector3.Zero ? 0f : AheadForRest * distance))
                && anchor is PlayAnchor == isForChildren && !anchor.IsGangOwned && anchor.IsEmpty && anchor.SlotCount > 0 && anchor is not PoseAnchor { isStall: true } && !IsShut(anchor) && room >= anchor.FewestTogether && Host.Chance.Whole(0, ++offered) == 0)
            {
                chosen = anchor;
            }
        }

        if (chosen == null || IsGettingWet(chosen) || IsInTheWay(chosen) || !MayComeAt(chosen.AnchorPosition, out bool isOpen) || !IsWorthwhile(chosen.AnchorPosition, Eye ?? player))
        {
            return false;
        }

        return Settle(chosen, Math.Min(room, Host.Chance.WholeThrough(chosen.FewestTogether, chosen.SlotCount)), isOpen);
    }

    private bool Settle(AmbientAnchorBase anchor, int count, bool isOpen)
    {
        int settled = 0;
        while (settled < count && TakeSomebody(anchor.Object.Scene, anchor as PoseAnchor, anchor is PlayAnchor) is { } person)
        {
            person.Transform.Position = anchor.AnchorPosition;
            person.Object.SetActive(true);
            person.SpawnPinned(anchor, config!);
            person.Appear(isOpen ? config!.secondsToAppear : 0f);
            RestingCount++;
            settled++;
        }

        return settled > 0;
    }

    /// <param name="isOpen">Whether he is in the picture while he comes.</param>
    /// <param name="openFrom">How far away he may come into the open; nothing for as far as walkers.</param>
    private bool MayComeAt(Vector3 place, out bool isOpen, float? openFrom = null)
    {
        isOpen = false;
        if (_isArriving)
        {
            return !_seeksView || _sight.Sees(place);
        }

        if (IsLeftBehind(place, false))
        {
            return false;
        }

        isOpen = _sight.Sees(place);
        return !isOpen || Vector3.Distance(place, Eye ?? _playerBefore) >= (openFrom ?? config!.openSpawnDistance);
    }

    private bool IsLeftBehind(Vector3 place, bool isResting) => Vector3.Dot(place - _playerBefore, _playerWay) < -(isResting ? config!.pinnedLeftBehind : LeftBehind);

    private void NoteTheWay(Vector3 player)
    {
        Vector3 way = Maths.Level(player - _playerBefore);
        if (way.Length() > config!.figurantCullDistance)
        {
            // Nobody walks or rides that far between two checks: he was put into another street.
            Arrive();
            _wasPut = true;
            way = Vector3.Zero;
        }

        _playerPace = way.Length() / (float)SecondsBetweenChecks;
        _playerWay = way.Length() > OnTheMove * (float)SecondsBetweenChecks ? Maths.Normalize(way) : Vector3.Zero;
        _playerBefore = player;
    }

    /// <summary>Behind the houses nobody needs company: the few who are allowed out belong where one can meet them.</summary>
    private bool IsWorthwhile(Vector3 place, Vector3 eye) =>
        Vector3.Distance(place, eye) <= config!.nearbyDistance || _sight.IsOpen(place);

    /// <summary>Somebody who belongs to this part of the town before all others: a school yard is full of pupils.</summary>
    private AmbientNPC? TakeSomebody(Scene scene, PoseAnchor? spot = null, bool plays = false) => TakeSomebody(scene, spot, plays, true) ?? TakeSomebody(scene, spot, plays, false);

    /// <summary>Dresses one who is at home as the person who has been at home longest, of those who go out at this hour and in this part of the town.</summary>
    private AmbientNPC? TakeSomebody(Scene scene, PoseAnchor? spot, bool plays, bool isLocal)
    {
        if (_inactive.Count == 0)
        {
            return null;
        }

        for (int i = 0; i < _queue.Count; i++)
        {
            int variant = _queue[i];
            FigurantVariant who = config!.figurantTemplateVariants[variant];
            if (who.plays != plays || (spot is { person.Length: > 0 } ? who.person != spot.person : !(spot is { isStall: true } ? who.sells || who.keepsShop : !who.sells) || !who.IsOut(Period, scene.Name) || (isLocal && who.places.Length == 0))
                || (spot is not { person.Length: > 0 } && _questWorld.Shows(who.person)) || !Host.Animation.IsReady(who.person))
            {
                continue;
            }

            _queue.RemoveAt(i);
            AmbientNPC person = _inactive[0];
            _inactive.RemoveAt(0);
            person.Figure!.Person = who.person;
            person.IsOld = who.isOld;
            _out.Add(new Figurant(person, variant));
            return person;
        }

        return null;
    }
}
