using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Cameras;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Game.UI;
using Corvane.Game.UI.Map;

namespace Corvane.Game.Core;

/// <summary>The composition root: every registry and plain service is made here, once, before any scene exists.</summary>
public sealed class GameInstaller(Host host)
{
    public void InstallBindings(Container container)
    {
        var audio = new AudioRegistry();
        var characters = new CharacterRegistry();
        var fights = new CombatModeRegistry();
        var players = new PlayerRegistry(host.Log);
        container.Bind(new UserInterface(host));
        var town = new TownScenes(host);
        host.World.SceneSources.Add(town);
        host.World.SceneSources.Add(new RoomScenes(host, town));
        container.Bind(town);
        container.Bind(new SceneGraphSO());
        container.Bind(new TownLamps());
        container.Bind(new GameRegistry(host.Time));
        container.Bind(new UIRegistry());
        container.Bind(new MiniMapRegistry());
        container.Bind(new SettingsRegistry());
        container.Bind(new MoneyRegistry(host.Log));
        container.Bind(new SaveRegistry());
        container.Bind(new CloudSaves(host));
        container.Bind(new TimeRegistry());
        container.Bind(new DialogueNotices());
        container.Bind(new Talks(host));
        container.Bind(audio);
        container.Bind<IAudioService>(audio);
        container.Bind(characters);
        container.Bind<ICharacterService>(characters);
        container.Bind(players);
        container.Bind<IPlayerService>(players);
        container.Bind(fights);
        container.Bind<ICombatModeService>(fights);
        container.Bind(new LastHitCameraRegistry());
        container.Bind(new CameraShakeRegistry());
        container.Bind(new VFXEffectRegistry());
        container.Bind(new HitStopIKRegistry());
        container.Bind(new NPCSpawnRegistry());
        container.Bind(new Sight(host));
        container.Bind<ICameraService>(new CameraService(host));
    }
}
